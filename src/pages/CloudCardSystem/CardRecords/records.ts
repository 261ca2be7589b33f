// The tabs of `CardRecords`: which records each of them loads, and how it shows a record and the totals.
import type { Paging } from '@/api/call'
import {
  GetCloudCardIssueRecord,
  GetReallocCloudCardRecord,
  ListRefundCardReport,
  ListReportLossCardDetail,
  type CardIssueRecord,
  type CardLossRecord,
  type CardRecordFilters,
  type CardRecordTotals,
  type CardReturnRecord,
} from '@/api/card-records'
import type { InfoRow } from '@/components/record'
import { useCommonData } from '@/store/common-data'
import { yuan } from '@/utils/money'
import { EnumPermissionNames } from '@/utils/permissions'
import { EnumSex } from '@/utils/residents'

/**
 * The permissions that the tabs below ask for in `needs`. There are four for five tabs, because 挂失
 * and 解挂 share one.
 */
const { 发卡记录, 补卡记录, 挂失记录, 退卡记录 } = EnumPermissionNames

type CardRecord = CardIssueRecord | CardLossRecord | CardReturnRecord

/**
 * The functions are declared as methods on purpose: TypeScript compares method parameters loosely,
 * so a `Tab<CardIssueRecord>` fits into `Tab[]`. Written as function properties, `rows` would be
 * rejected under strict function types, since it doesn't accept the whole union.
 */
interface Tab<Row = CardRecord> {
  name: string
  needs: number
  call(fields: CardRecordFilters & Paging): Promise<CardRecordTotals & { rows: Row[] }>
  rows(record: Row): InfoRow[]
  /**
   * The reply may be partial, so an implementation must cope with absent totals. That is why the
   * value in a pair is optional.
   */
  totals(reply: Partial<CardRecordTotals>): [label: string, value?: string | number][]
}

const money = (amount?: number) => '￥' + yuan(amount)

/**
 * The operation becomes part of two labels: '补卡' gives 补卡时余额 and 补卡时间. The tabs of issued and of
 * replaced cards share these rows.
 */
const issueRows =
  (operation: string) =>
  (record: CardIssueRecord): InfoRow[] => [
    { label: '云卡ID', value: record.cloud_card_id, kind: 'copy', wide: true },
    { label: '姓名', value: record.staff_name, wide: true },
    { label: operation + '时余额', value: money(record.balance) },
    { label: '卡片押金', value: money(record.deposit) },
    { label: '经办人', value: record.createby_name, wide: true },
    { label: operation + '时间', value: record.createat, wide: true },
  ]

/**
 * These records spell their fields differently from `CardIssueRecord` (`CloudCardId`, not
 * `cloud_card_id`), so `issueRows` can't show them.
 */
const lossRows =
  (operation: string) =>
  (record: CardLossRecord): InfoRow[] => [
    { label: '云卡ID', value: record.CloudCardId, kind: 'copy', wide: true },
    { label: '姓名', value: record.StaffName },
    { label: '性别', value: EnumSex[record.Sex] },
    { label: '手机号', value: record.Phone, kind: 'copy', wide: true },
    { label: '经办人', value: record.CreateByName, wide: true },
    { label: operation + '时间', value: record.CreateAt, wide: true },
  ]

/**
 * The sex is in `StaffSex` here, but in `Sex` in a `CardLossRecord`, so the two kinds of rows are
 * not interchangeable.
 */
const returnRows = (record: CardReturnRecord): InfoRow[] => [
  { label: '云卡ID', value: record.CloudCardId, kind: 'copy', wide: true },
  { label: '姓名', value: record.StaffName },
  { label: '性别', value: EnumSex[record.StaffSex] },
  { label: '退还余额', value: money(record.RefundMoney) },
  { label: '退还押金', value: money(record.Deposit) },
  { label: '退卡时间', value: record.CreateAt, wide: true },
  { label: '经办人', value: record.CreateByName, wide: true },
]

/** Replaces the operator's id with their name. Only the lists of issued and of replaced cards filter by name. */
function withOperatorName({ createby_name: id, ...fields }: CardRecordFilters & Paging) {
  // On the way in, `createby_name` holds an id. If no operator in the list has it, the id itself
  // is sent on, which also covers an empty filter.
  const operator = useCommonData().adminInfoList.find(each => each.id === id)
  return { ...fields, createby_name: operator?.true_name ?? id }
}

/** Other pages open a tab by its position, `indexTab`, so the order must not change. */
export const tabs: Tab[] = [
  {
    name: '发卡',
    needs: 发卡记录,
    call: fields => GetCloudCardIssueRecord(withOperatorName(fields)),
    rows: issueRows('发卡'),
    totals: reply => [
      ['总押金（元）', yuan(reply.total_deposit)],
      ['总发卡次数', reply.count],
    ],
  } satisfies Tab<CardIssueRecord>,
  {
    name: '补卡',
    needs: 补卡记录,
    // This tab is at position 1, which `operations` refers to with `records: 1` for 补卡.
    call: fields => GetReallocCloudCardRecord(withOperatorName(fields)),
    rows: issueRows('补卡'),
    totals: reply => [
      ['补卡押金（元）', yuan(reply.total_deposit)],
      ['总补卡次数', reply.count],
    ],
  } satisfies Tab<CardIssueRecord>,
  {
    name: '挂失',
    needs: 挂失记录,
    // Loss and its reversal come from the same call, told apart by `type`: 0 here, 1 in the next
    // tab. The operator filter stays an id.
    call: fields => ListReportLossCardDetail({ ...fields, type: 0 }),
    rows: lossRows('挂失'),
    totals: reply => [['挂失次数', reply.count]],
  } satisfies Tab<CardLossRecord>,
  {
    name: '解挂',
    needs: 挂失记录,
    call: fields => ListReportLossCardDetail({ ...fields, type: 1 }),
    rows: lossRows('解挂'),
    totals: reply => [['解挂次数', reply.count]],
  } satisfies Tab<CardLossRecord>,
  {
    name: '退卡',
    needs: 退卡记录,
    // A search by name must include all cards, because residents who have returned theirs don't have one any more.
    call: fields => ListRefundCardReport({ ...fields, is_all_card: fields.staff_name ? 1 : 0 }),
    rows: returnRows,
    // The refunded sum is shown as it arrives, with 0 if it is absent, whereas the deposit goes
    // through `yuan`.
    totals: reply => [
      ['总退还余额', '￥' + (reply.total_refund_money ?? 0)],
      ['总退还押金', money(reply.total_deposit)],
      ['退卡次数', reply.count],
    ],
  } satisfies Tab<CardReturnRecord>,
]
