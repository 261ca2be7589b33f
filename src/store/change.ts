import { act, type Acting, type Outcome } from '@/api/act'
import { formNow } from '@/platform/pages'
import type { Needs } from '@/utils/permissions'
import { permitted } from './permission'

/** Runs `act` if the operator has the permissions, and tells them otherwise. */
export async function change<T, Sought>(
  call: () => Promise<T>,
  { needs, ...acting }: { needs: Needs } & Acting<Sought>,
): Promise<Outcome<T | undefined>> {
  const form = formNow()
  return (await permitted(needs)) ? act(call, { form, ...acting }) : { ok: false, text: '' }
}
