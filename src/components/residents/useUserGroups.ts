// Loads the residents' groups for a picker.
import { GetUserGroupList } from '@/api/resident'
import { EnumPermissionNames } from '@/utils/permissions'
import { useOptions } from '../useOptions'

/**
 * `free`: the permission for groups isn't needed. Set it on pages where operators without it must choose a group, too,
 * e.g. to add a resident.
 */
export const useUserGroups = ({ free = false, lazy = false } = {}) =>
  useOptions(() => GetUserGroupList({ page_index: -1, page_size: -1 }), {
    lazy,
    needs: free ? undefined : EnumPermissionNames.用户分组查询,
  })
