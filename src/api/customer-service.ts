// The contacts whom residents can call for help.
import type { ServiceContact } from '@/utils/service'
import { call } from './call'

/** Finds contacts by phone number. An empty text returns all. */
export const GetCustomerServiceList = call<{ search: string }, ServiceContact[]>('getCoutomerServiceList')
export const UpdateCustomerService = call<{ data: ServiceContact }>('updateCoutomerService')
