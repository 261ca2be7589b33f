import Receipt from '~icons/mdi/receipt-text-outline'
import Tools from '~icons/mdi/tools'
import Wrench from '~icons/mdi/wrench'
import { openPage } from '@/platform/pages'

/** Links to the records of a device in the app: its orders, repairs and maintenance. */
export const recordsOf = (device_id: string | number) => [
  {
    title: '消费记录',
    icon: Receipt,
    open: () => openPage('/pages/ConsumPandect/ConsumPandect', { device_id, day_tabs: 2 }),
  },
  {
    title: '维修记录',
    icon: Wrench,
    open: () => openPage('/pages/WorkOrderSystem/WorkOrderSystem', { device_id }),
  },
  {
    title: '维护记录',
    icon: Tools,
    open: () => openPage('/pages/DeviceMaintain/MaintainRecord/MaintainRecord', { deviceId: device_id }),
  },
]
