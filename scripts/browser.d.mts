/*
 * Types two functions of plain JavaScript for callers in TypeScript.
 */
import type { Browser } from 'playwright-core'

export function launchBrowser(args?: string[]): Promise<Browser>
export function installBrowser(): Promise<void>
