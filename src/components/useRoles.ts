import { GetRoleList } from '@/api/role'
import { EnumPermissionNames } from '@/utils/permissions'
import { useChoices } from './useChoices'

/** The roles that an operator can have. */
export const useRoles = () =>
  useChoices(() => GetRoleList({ name: '' }), { needs: EnumPermissionNames.角色查询 })
