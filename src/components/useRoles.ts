// Loads the operators' roles for a picker.
import { GetRoleList } from '@/api/role'
import { EnumPermissionNames } from '@/utils/permissions'
import { useOptions } from './useOptions'

export const useRoles = () =>
  useOptions(() => GetRoleList({ name: '' }), { needs: EnumPermissionNames.角色查询 })
