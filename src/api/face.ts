// The face server stores one face picture per resident.
import { call } from './call'

/** A resident on the face server. */
export interface FaceOwner {
  /** The resident's id. */
  staff_id: string
  name: string
  /** 1: male, 2: female. */
  gender: 1 | 2
  phone: string
}

interface FaceArgs extends FaceOwner {
  /** A data URL. */
  face_image: string
}

interface NewFaceArgs extends FaceArgs {
  /** The project's id. */
  pid: string
  desc: string
  async: boolean
  notify_url: string
}

/** If `code` is 0 and the id is the resident's, the server has a face picture of them. */
export interface FaceData {
  code: number | string
  data?: { union_id: number | string }
}

export const GetFaceData = call<{ staff_id: string }, FaceData>('queryFace')
export const AddFace = call<{ add_face_args: NewFaceArgs }>('addFace')
export const RefreshFace = call<{ refresh_face_args: FaceArgs }>('refreshFace')
