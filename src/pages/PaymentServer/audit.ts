// The status of a registration's audit, for lists and forms.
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

/** Whether the audit has sent the registration back. `audit_desc` contains the reason. */
export const isSentBack = (status?: number) => status === 4 || status === 5

/** Whether the audit has begun or was passed. The registration can only be viewed then. */
export const isClosed = (status?: number) => status === 2 || status === 3
