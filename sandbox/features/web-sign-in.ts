// Signing in to web pages with the app, or authorising something there. The web page shows a QR code with a URL that
// contains a unique id. The code can be scanned once, and then confirmed once by the same operator.
import type { AuthConfirmed, AuthScanned, ConfirmLogin, ScanCode } from '../../src/api/platform'
import { answer } from '../answer'
import type { Operator } from '../data'
import { text } from '../fields'
import { refuse } from '../protocol'

const UUID = /^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/i

/** The phone number of the operator who has scanned a code, by the id in the code. Undefined after the confirmation. */
const scannedBy = new Map<string, string | undefined>()

interface Scan {
  fields: { code: string; ticket?: string }
  operator: Operator
}

function idOf({ code, ticket }: Scan['fields']) {
  const query = new URLSearchParams(/^https?:\/\/.+?\?(.+)/.exec(code)?.[1])
  const id = [...query.values()].find(value => UUID.test(value))
  if (!id) return refuse('error_args', 'code is not the address of a web page that waits')
  const isAuthorisation = query.get('action') === 'admin_auth'
  if (ticket !== (isAuthorisation ? query.get('ticket') : undefined))
    refuse('error_args', 'ticket is another')
  return id
}

function recordScan({ fields, operator }: Scan) {
  const id = idOf(fields)
  if (scannedBy.has(id)) refuse('二维码已失效，请刷新后重试')
  scannedBy.set(id, operator.phone)
}

function recordConfirmation({ fields, operator }: Scan) {
  const id = idOf(fields)
  if (scannedBy.get(id) !== operator.phone) refuse('二维码已失效，请刷新后重试')
  scannedBy.set(id, undefined)
}

answer<typeof ScanCode>()('scanned', { code: text }, recordScan)
answer<typeof ConfirmLogin>()('confirmqrlogin', { code: text }, recordConfirmation)
answer<typeof AuthScanned>()('authScanned', { code: text, ticket: text }, recordScan)
answer<typeof AuthConfirmed>()('authConfirmqrlogin', { code: text, ticket: text }, recordConfirmation)
