// How far the audit of an entry has come, as lists and forms show it.
import { EnumAuditStatus } from '@/utils/service'

const colors: { [status: number]: string } = {
  0: '#C6DAFF',
  1: '#FF8F17',
  2: '#2DA8FF',
  3: '#3EC700',
  4: '#FFF2C9',
  5: '#FF0000',
}

export const auditTag = (status: number) => ({
  text: EnumAuditStatus[status] ?? '',
  color: status === 5 ? '#fff' : '#222',
  bgColor: colors[status] ?? '#3EC700',
})

/** It was sent back, with a remark that says why. */
export const isSentBack = (status?: number) => status === 4 || status === 5
