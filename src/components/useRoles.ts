// Loads the operators' roles for a picker.
import { GetRoleList } from '@/api/role'
import { EnumPermissionNames } from '@/utils/permissions'
import { useChoices } from './useChoices'

export const useRoles = () =>
  useChoices(() => GetRoleList({ name: '' }), { needs: EnumPermissionNames.角色查询 })
