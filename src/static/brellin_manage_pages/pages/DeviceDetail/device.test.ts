/*
 * Checks the controller rows of a device, including what a tap on them opens, and the sentences
 * that are built from its running totals.
 */
import { expect, test, vi } from 'vitest'
import type { DeviceRow } from '@/api/device'
import type { InfoRow } from '@/components/record'
import { baseInfo, sentencesOf } from './device'

test.each<[unknown, string[]]>([
  [undefined, ['']],
  [null, ['']],
  ['0', ['']],
  [14191000, ['14191000']],
  ['14191000,14191001', ['14191000', '14191001']],
])('a washing machine with the controllers %j lists them as %j', (src_device_ids, links) => {
  const open = vi.fn<(id: string) => void>()
  const rows = baseInfo({ device_type: 3, src_device_ids } as DeviceRow, open) as InfoRow[]
  const controllers = rows.filter(row => row && row.label === '控制器设备号：')
  expect(controllers.map(({ value }) => value)).toEqual(links)
  // The row with the empty text has no `tap`, so `open` receives only real ids, once each and as
  // strings.
  for (const { tap } of controllers) tap?.()
  expect(open.mock.calls.flat()).toEqual(links.filter(Boolean))
})

test('a purifier shows tons and kilowatt hours, and 0 for missing figures', () => {
  const overview = {
    total_consume_energy: 5_400_000,
    total_refill_water_volume: 6880,
    total_profit_money: -3.5,
  }
  // 5,400,000 J / 3,600,000 gives 1.5 kWh with four decimals, and 6880 litres / 1000 gives 6.88
  // tons. A loss keeps its minus sign.
  expect(sentencesOf(overview, true)).toEqual([
    '该设备上线以来， 共消费金额0.00元，产生了0笔订单，次单价:0.00元； 维修0次，维护0次；',
    '总用电1.5000度(电费0.00元)； 原水共使用6.88吨(水费 0.00元)，产生纯水0.00吨，废水 0.00吨，总废水比：0.00%',
    '总共使用成本:0.00元，毛利:-3.50元。',
  ])
})
