import type { ServiceContact } from '@/utils/service'
import { call } from './call'

/** Contacts by their phone number; an empty text finds all. */
export const GetCoutomerServiceList = call<{ search: string }, ServiceContact[]>('getCoutomerServiceList')
export const UpdateCoutomerService = call<{ data: ServiceContact }>('updateCoutomerService')
