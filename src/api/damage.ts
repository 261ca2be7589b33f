// The words for what can be wrong with a device: after a test, and in repairs.
import { call } from './call'

interface Named {
  id: string
  name: string
}

/** What a failed test can have shown. */
export type TestStatusType = Named
export const GetTestStatusTypes = call<object, TestStatusType[]>('alltestdevicestatustype')
export const AddTestStatusType = call<{ name: string }>('addTestResult')
export const DeleteTestStatusType = call<{ id: string }>('deleteTestResult')

/** What residents report, and repairs are counted by. */
export type DamageSymptom = Named
export const GetDamageList = call<object, { rows: DamageSymptom[] }>('getDamageList')
export const AddDamage = call<{ name: string }>('addDamage')
export const DeleteDamage = call<{ id: string }>('deleteDamage')
