import { call } from './call'

/** Buildings, their floors and rooms, each named "name#_#id". */
export type BuildingTree = Record<string, Record<string, string[]>>

export const GetBuildingInfo = call<object, BuildingTree>('listsimplifybuilding')
export const JoinProject = call<{ device_id: number; app_id: string; force: 0 | 1 }>('joinproject')
