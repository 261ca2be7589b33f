// How far the audit of an entry has come, as lists and forms show it.
const EnumAuditStatus: { [status: number]: { text: string; bgColor: string; color?: string } | undefined } = {
  0: { text: '待提交', bgColor: '#C6DAFF' },
  1: { text: '待审核', bgColor: '#FF8F17' },
  2: { text: '审核中', bgColor: '#2DA8FF' },
  3: { text: '已入驻', bgColor: '#3EC700' },
  4: { text: '待补充', bgColor: '#FFF2C9' },
  5: { text: '已拒绝', bgColor: 'var(--red)', color: '#fff' },
}

export const auditTag = (status: number) => ({
  color: '#222',
  ...(EnumAuditStatus[status] ?? { text: '', bgColor: '#3EC700' }),
})

/** It was sent back, with a remark that says why. */
export const isSentBack = (status?: number) => status === 4 || status === 5

/** The audit has begun, or is over: it can only be read. */
export const isClosed = (status?: number) => status === 2 || status === 3
