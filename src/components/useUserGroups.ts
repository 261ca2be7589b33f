import { GetUserGroupList } from '@/api/resident'
import { EnumPermissionNames } from '@/utils/permissions'
import { useChoices } from './useChoices'

/** The groups that a resident can be in. */
export const useUserGroups = () =>
  useChoices(() => GetUserGroupList({ page_index: -1, page_size: -1 }), {
    gate: EnumPermissionNames.用户分组查询,
  })
