import { mutate, type MutateOptions, type Outcome } from '@/api/run-call'
import { currentForm } from '@/platform/pages'
import type { Needs } from '@/utils/permissions'
import { checkPermission } from './permission'

/** Runs `mutate` if the operator has the permissions, and tells them otherwise. */
export async function mutateWithPermission<T, SearchKey>(
  call: () => Promise<T>,
  { needs, ...options }: { needs: Needs } & MutateOptions<SearchKey>,
): Promise<Outcome<T | undefined>> {
  const form = currentForm()
  if (!(await checkPermission(needs))) return { ok: false, text: '', kind: 'notStarted' }
  return mutate(call, { form, ...options })
}
