// One way to each kind of record: the page loads it by its id.
import { openPage } from '@/platform/pages'

type Id = number | string

export const openDevice = (id: Id) =>
  openPage('/pages/DeviceAdmin/DeviceAdminDetail/DeviceAdminDetail', { id })

export const openResident = (userId: Id) => openPage('/pages/UserAdmin/UserDetail/UserDetail', { userId })

export const openOrder = (id: Id) =>
  openPage('/pages/ConsumPandect/ConsumPandectDetail/ConsumPandectDetail', { id })

export const openWorkOrder = (id: Id) =>
  openPage('/pages/WorkOrderSystem/WorkOrderDetail/WorkOrderDetail', { id })
