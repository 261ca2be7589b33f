import type { ServiceContact } from '@/utils/service'
import { call } from './call'

/** Contacts by their phone number; an empty text finds all. */
export const GetCustomerServiceList = call<{ search: string }, ServiceContact[]>('getCoutomerServiceList')
export const UpdateCustomerService = call<{ data: ServiceContact }>('updateCoutomerService')
