// Web pages that ask an operator to sign them in, or to authorise them. Each shows an address with an id of its own
// as a QR code, which can be scanned once and then confirmed once, by the same operator.
import type { AuthConfirmed, AuthScanned, ConfirmLogin, ScanCode } from '../../src/api/platform'
import { answer } from '../answer'
import type { Operator } from '../data'
import { text } from '../fields'
import { refuse } from '../wire'

const UUID = /^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/i

/** Who scanned a code; nobody any more once it is confirmed. */
const scannedBy = new Map<string, string | undefined>()

interface Scan {
  fields: { code: string; ticket?: string }
  operator: Operator
}

function idOf({ code, ticket }: Scan['fields']) {
  const asked = new URLSearchParams(/^https?:\/\/.+?\?(.+)/.exec(code)?.[1])
  const id = [...asked.values()].find(value => UUID.test(value))
  if (!id) return refuse('error_args', 'code is not the address of a web page that waits')
  const authorises = asked.get('action') === 'admin_auth'
  if (ticket !== (authorises ? asked.get('ticket') : undefined)) refuse('error_args', 'ticket is another')
  return id
}

function scanned({ fields, operator }: Scan) {
  const id = idOf(fields)
  if (scannedBy.has(id)) refuse('二维码已失效，请刷新后重试')
  scannedBy.set(id, operator.phone)
}

function confirmed({ fields, operator }: Scan) {
  const id = idOf(fields)
  if (scannedBy.get(id) !== operator.phone) refuse('二维码已失效，请刷新后重试')
  scannedBy.set(id, undefined)
}

answer<typeof ScanCode>()('scanned', { code: text }, scanned)
answer<typeof ConfirmLogin>()('confirmqrlogin', { code: text }, confirmed)
answer<typeof AuthScanned>()('authScanned', { code: text, ticket: text }, scanned)
answer<typeof AuthConfirmed>()('authConfirmqrlogin', { code: text, ticket: text }, confirmed)
