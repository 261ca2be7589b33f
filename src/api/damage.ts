// The lists of possible faults, for device tests and for repair reports.
import { call } from './call'

interface NamedEntry {
  id: string
  name: string
}

/** A reason for a failed test. */
export type TestStatusType = NamedEntry
export const GetTestStatusTypes = call<object, TestStatusType[]>('alltestdevicestatustype')
export const AddTestStatusType = call<{ name: string }>('addTestResult')
export const DeleteTestStatusType = call<{ id: string }>('deleteTestResult')

/** A fault that residents can report. The statistics count repairs by these. */
export type DamageSymptom = NamedEntry
export const GetDamageList = call<object, { rows: DamageSymptom[] }>('getDamageList')
export const AddDamage = call<{ name: string }>('addDamage')
export const DeleteDamage = call<{ id: string }>('deleteDamage')
