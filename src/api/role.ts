// The roles of a project's operators, and what roles and operators may do. The server calls roles user groups.
import { call } from './call'
import type { OperatorRow } from './operator'

export interface RoleRecord {
  id: string
  name: string
  description?: string
  /** The operators who hold it. */
  user_list?: unknown
}

/** An empty name asks for all. */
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

/** The ids, as JSON text. */
export const GetRoleAuthList = call<{ id: string }, string>('getRoleAuthList')

/** `type` 2: it comes with their role. */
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
