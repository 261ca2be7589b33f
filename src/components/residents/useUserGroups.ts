// The groups that a resident can be in, for a picker.
import { GetUserGroupList } from '@/api/resident'
import { EnumPermissionNames } from '@/utils/permissions'
import { useChoices } from '../useChoices'

/** `free`: for whoever adds one, or gives them something, without code 7 too. */
export const useUserGroups = ({ free = false, rare = false } = {}) =>
  useChoices(() => GetUserGroupList({ page_index: -1, page_size: -1 }), {
    rare,
    needs: free ? undefined : EnumPermissionNames.用户分组查询,
  })
