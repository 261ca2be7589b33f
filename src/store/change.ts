import { act } from '@/api/act'
import { changed } from '@/platform/events'
import { PermissionInterceptor } from './permission'

/** Changes something, if the operator may. Lists of its topic load anew. Tells whether it is done. */
export async function change(
  call: () => Promise<unknown>,
  { gate, topic, ...showing }: { gate: number; topic?: string; busy: string; done: string },
) {
  if (!(await PermissionInterceptor(gate))) return false
  const { ok, lost } = await act(call, showing)
  if ((ok || lost) && topic) changed(topic)
  return ok
}
