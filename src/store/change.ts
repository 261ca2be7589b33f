import { act, type Outcome } from '@/api/act'
import type { Needs } from '@/utils/permissions'
import { PermissionInterceptor } from './permission'

/** Changes something, if the operator may. */
export async function change<T>(
  call: () => Promise<T>,
  { gate, ...showing }: { gate: Needs } & Parameters<typeof act>[1],
): Promise<Outcome<T>> {
  return (await PermissionInterceptor(gate)) ? act(call, showing) : { ok: false, text: '' }
}
