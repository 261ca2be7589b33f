// Opens the detail page of a record by its id.
import type { WorkOrderRecord } from '@/api/work-order'
import { openPage } from '@/platform/pages'
import type { RecordSequence } from './usePagedList'

type Id = number | string

export const openDevice = (id: Id) =>
  openPage('/pages/DeviceAdmin/DeviceAdminDetail/DeviceAdminDetail', { id })

export const openResident = (userId: Id) => openPage('/pages/UserAdmin/UserDetail/UserDetail', { userId })

export const openOrder = (id: Id) =>
  openPage('/pages/ConsumPandect/ConsumPandectDetail/ConsumPandectDetail', { id })

/** With `list`, the page can go on to the next work order. */
export const openWorkOrder = (order: WorkOrderRecord, list: RecordSequence<WorkOrderRecord>) =>
  openPage('/pages/WorkOrderSystem/WorkOrderDetail/WorkOrderDetail', { id: order.id, list })
