import { act } from '@/api/act'
import { PermissionInterceptor } from './permission'

/** Changes something, if the operator may. Tells whether it is done. */
export async function change(
  call: () => Promise<unknown>,
  { gate, ...showing }: { gate: number; topic?: string; busy: string; done?: string },
) {
  return (await PermissionInterceptor(gate)) && (await act(call, showing)).ok
}
