// Roles, and the permissions of roles and operators. In the server's fields, roles are called user groups.
import { call } from './call'
import type { OperatorRow } from './operator'

export interface RoleRecord {
  id: string
  name: string
  description?: string
  /** The operators with this role. */
  user_list?: unknown
}

/** An empty name returns all roles. */
export const GetRoleList = call<{ name: string }, RoleRecord[]>('getRoleList')
export const AddRoleInfo = call<{ name: string; description: string }>('addRoleInfo')
export const UpdateRoleInfo = call<{ id: string; name: string; description: string }>('updateRoleInfo')
export const DeleteRole = call<{ id: string }>('deleteRole')

export interface RoleMember extends Pick<OperatorRow, 'id' | 'true_name' | 'phone'> {
  last_operating_time?: string
  status?: number
}
export const GetUserByRole = call<{ id: string }, RoleMember[]>('getUserByRole', {
  numbers: { status: Number },
})

export type PermissionId = number | string

export interface PermissionLeaf {
  id: PermissionId
  description: string
}
export interface PermissionGroup extends PermissionLeaf {
  children?: PermissionLeaf[]
}
export const GetAuthList = call<object, PermissionGroup[]>('getAuthList')

/** Returns the ids of the permissions as JSON text. */
export const GetRoleAuthList = call<{ id: string }, string>('getRoleAuthList')

/** `type` 2: the operator has this permission through their role. */
export interface OperatorPermission {
  permission_id: PermissionId
  type: number
}
export const GetOperatorAuth = call<{ id: RoleMember['id'] }, OperatorPermission[]>('getOperatorAurh', {
  numbers: { type: Number },
})

interface Permissions {
  id: RoleMember['id']
  permissionsId: PermissionId[]
}
export const SaveRoleAuth = call<Permissions>('saveRoleAuth')
export const SaveOperatorAuth = call<Permissions>('saveOperatorAuth')
