// The face server stores one face picture per resident.
import type { AddFace, GetFaceData, RefreshFace } from '../../src/api/face'
import { answer } from '../answer'
import { oneOf, record, text, type Field } from '../fields'
import { refuse } from '../protocol'
import { perProject } from '../seed'

/** The pictures by the residents' ids. */
const facesOf = perProject('faces', () => new Map<string, string>())

const gender = oneOf(1, 2)
/**
 * Gives undefined for everything but `true`, where a plain comparison would give `false`.
 */
const alwaysTrue: Field<true> = value => value === true || undefined

const face = { staff_id: text, face_image: text, name: text, gender, phone: text }

/** Rejects a picture that isn't a complete JPEG or PNG file. */
function check(picture: string) {
  // Without a match, `type` is undefined and `data` is empty. The JPEG pattern below then fails on
  // the empty string, so a wrong prefix needs no refusal of its own.
  const [, type, data = ''] = picture.match(/^data:image\/(jpeg|png);base64,(.+)$/) ?? []
  // Decoding as latin1 turns each byte into one character, so the patterns can test bytes, and the
  // `s` flag lets the dot match line breaks too. A PNG must end four bytes after IEND, which is
  // the length of the checksum.
  const completeFile = type === 'png' ? /^\x89PNG.*IEND.{4}$/s : /^\xff\xd8.*\xff\xd9$/s
  if (!completeFile.test(Buffer.from(data, 'base64').toString('latin1'))) refuse('人脸照片无法识别')
  return picture
}

// A resident without a face gets a normal reply with code 404, not a refusal.
answer<typeof GetFaceData>()('queryFace', { staff_id: text }, ({ fields: { staff_id }, project }) =>
  facesOf(project).has(staff_id) ? { code: 0, data: { union_id: staff_id } } : { code: 404, data: undefined },
)

answer<typeof AddFace>()(
  'addFace',
  {
    add_face_args: record({ ...face, pid: text, desc: oneOf(''), async: alwaysTrue, notify_url: oneOf('') }),
  },
  ({ fields: { add_face_args: newFace }, project }) => {
    if (newFace.pid !== project.projectappid)
      refuse('error_args', 'add_face_args.pid belongs to another project')
    if (facesOf(project).has(newFace.staff_id)) refuse('人脸已存在')
    // `check` runs before `set`, so a refused picture stores nothing.
    facesOf(project).set(newFace.staff_id, check(newFace.face_image))
  },
)

answer<typeof RefreshFace>()('refreshFace', { refresh_face_args: record(face) }, ({ fields, project }) => {
  const { staff_id, face_image } = fields.refresh_face_args
  if (!facesOf(project).has(staff_id)) refuse('人脸不存在')
  // A refused picture leaves the previous one in place.
  facesOf(project).set(staff_id, check(face_image))
})
