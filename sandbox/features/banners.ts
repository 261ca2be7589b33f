// The banners at the top of the residents' app.
import type {
  Banner,
  CreateBanner,
  DeleteBanner,
  FindBannerById,
  FindBannerContent,
  GetBannerList,
  ModifyBanner,
} from '../../src/api/banner'
import { answer, needs, type Call } from '../answer'
import { isEmpty, userId, type Project } from '../data'
import { integer, matching, oneOf, optional, record, text } from '../fields'
import { pathOf, storePicture } from '../pictures'
import { paginate, refuse } from '../protocol'
import { daysAgo, guid, perProject, update } from '../seed'
import { texts } from './notice-texts'

/** `content` is what the asset host stores for the banner: the HTML of the page that it opens, or just a link. */
type StoredBanner = Banner & { content: string }

/**
 * Returns a text of exactly `length` characters, up to 91, as the repeated sentence has 9 × 10 =
 * 90. The last character is always 完, which shows whether the end of the text was cut off.
 */
const remark = (length: number) => '九月三十日后撤下。'.repeat(10).slice(0, length - 1) + '完'

/**
 * Together these cover the audit states 0 to 4. Fields that a sample leaves out get their defaults
 * in `bannersOf`. The two with storage location 3 differ on purpose: one has its link in `detail`,
 * the other in `content`, and `toResponse` treats these differently.
 */
const samples: Partial<StoredBanner>[] = [
  { title: '国庆值班', audit_status: 2, status: 1, content: texts.table, description: '十月八日撤下' },
  { title: '节水小知识', audit_status: 2, detail_storage_location: 3, detail: '/sandbox/ecology/tips' },
  {
    title: '关于国际交流中心与留学生公寓淋浴、洗衣、烘干设备夜间停供热水及分批检修的通知（第二批）',
    audit_status: 1,
    content: texts.plain,
    description: remark(79),
  },
  { title: '浴室临时开放', audit_status: 3, content: texts.hostile, description: remark(80) },
  { title: '只有图片', audit_status: 4, description: remark(81) },
  // Some links are stored as a text on the asset host, like a page.
  { title: '本月生态报告', audit_status: 2, detail_storage_location: 3, content: '/sandbox/ecology/report' },
  // An older banner, with incomplete HTML and unusual codes.
  { title: '饮水机换芯', audit_status: 0, detail_storage_location: 2, content: texts.bare },
]

/**
 * The sample is spread last, so it overrides the defaults. The first banner is 3 days old and the
 * seventh 57, so the list is newest first, and `create` keeps it so by adding at the front.
 */
export const bannersOf = perProject('banners', (dice, project) =>
  (isEmpty(project) ? [] : samples).map((banner, at): StoredBanner => ({
    id: guid('banner', project.projectappid, String(at)),
    title: '',
    image: pathOf(`轮播图${at + 1}`),
    detail: '',
    description: '',
    image_storage_location: 1,
    detail_storage_location: 1,
    status: 0,
    audit_status: 1,
    read_number: dice(3000),
    created_time: daysAgo(3 + 9 * at),
    content: '',
    ...banner,
  })),
)

const bannerOf = (project: Project, id: string) =>
  bannersOf(project).find(banner => banner.id === id) ?? refuse('info_not_exist')

/** Adds the host to the URLs in the samples, which are only paths. */
const withHost = (text: string, origin: string) => text.replace(/(^|")(?=\/sandbox\/)/g, '$1' + origin)

/** Returns a banner in the form in which the app gets it. */
function toResponse(
  { content, ...banner }: StoredBanner,
  { origin, env }: Pick<Call, 'origin' | 'env'>,
): Banner {
  // Stored content takes precedence over `detail`: the app then gets only an address on the asset
  // host. The content itself is left out of the response.
  const detail = content ? `${env.VITE_ASSET_ADDR}/slider/${banner.id}` : withHost(banner.detail, origin)
  return { ...banner, image: withHost(banner.image, origin), detail }
}

answer<typeof GetBannerList>()(
  'list',
  { page_index: integer, page_size: integer },
  needs(55, call => paginate(bannersOf(call.project), call.fields, banner => toResponse(banner, call))),
)

answer<typeof FindBannerById>()(
  'findbyid',
  { id: text },
  needs(55, call => toResponse(bannerOf(call.project, call.fields.id), call)),
)

// For a banner whose link is kept in `detail`, the content is empty, and so is this answer.
answer<typeof FindBannerContent>()(
  'contentbyid',
  { id: text },
  needs(55, ({ fields, project, origin }) => withHost(bannerOf(project, fields.id).content, origin)),
)

const content = {
  title: matching(/\S/),
  image: text,
  detail: text,
  description: text,
  image_storage_location: oneOf(1),
  detail_storage_location: oneOf(1, 2, 3),
}

/**
 * Also tells a new upload from a picture that is already stored, since the latter comes back as an
 * address and not as a data URL.
 */
const isPicture = (image: string) => /^data:image\/(jpeg|png);base64,./.test(image)

/** Checks the fields that the app has sent, and converts them for storing. */
function toStored({ image, detail, ...rest }: Pick<Banner, 'image' | 'detail' | 'detail_storage_location'>) {
  // A link stays in `detail`, anything else moves to `content`, and the other field is emptied.
  // Without that, a page that is changed into a link would keep its old content, which
  // `toResponse` prefers. The audit state goes back to 1 with each create or edit.
  const isLink = rest.detail_storage_location === 3
  if (isLink && !/^https?:\/\/\S+$/.test(detail)) refuse('error_args', 'detail is no link')
  return {
    ...rest,
    image: isPicture(image) ? storePicture(image) : image,
    detail: isLink ? detail : '',
    content: isLink ? '' : detail,
    audit_status: 1,
  }
}

answer<typeof CreateBanner>()(
  'create',
  { slider: record({ ...content, creater: text, status: oneOf(0) }) },
  needs(56, ({ fields: { slider }, project, operator }) => {
    const { creater, ...banner } = slider
    // `creater` is only compared here, and is not stored with the banner.
    if (creater !== userId(operator.phone, project)) refuse('error_args', 'creater is not the operator')
    // A new banner needs an upload. `toStored` alone wouldn't insist, as it keeps any other text
    // as the image.
    if (!isPicture(banner.image)) refuse('error_args', 'image is no picture')
    const banners = bannersOf(project)
    const id = guid('banner', project.projectappid, String(banners.length), daysAgo(0))
    // `toStored` must be spread after the banner, so that its converted `image` and `detail` win
    // over the ones that were sent.
    banners.unshift({ ...banner, ...toStored(banner), id, read_number: 0, created_time: daysAgo(0) })
  }),
)

answer<typeof ModifyBanner>()(
  'modify',
  { slider: record({ ...content, id: text, status: optional(oneOf(0, 1)) }), is_update: oneOf('1', '2') },
  needs([56, 57], call => {
    const { slider, is_update } = call.fields
    const { status, ...newFields } = slider
    const banner = bannerOf(call.project, slider.id)
    // The app sends back what it was given, so the checks below compare with the response form.
    // The stored `detail` and `image` can differ from it.
    const storedBanner: Banner = toResponse(banner, call)
    // Refuses a status with is_update '1' as well as a missing status with '2'.
    if ((status === undefined) !== (is_update === '1')) refuse('error_args', 'status comes with is_update 2')
    if (status === undefined) {
      if (!isPicture(newFields.image) && newFields.image !== storedBanner.image)
        refuse('error_args', 'image is another one')
      // An unchanged picture is now stored with its host. `withHost` leaves it alone later,
      // because it only matches paths at the start of a text or after a quote. The `status` is not
      // touched.
      update(banner, toStored(newFields))
    } else {
      // Switching the status must not change anything else, so each of the other fields has to
      // equal the response form exactly. A title with one more space is refused.
      for (const [name, value] of Object.entries(newFields))
        if (value !== storedBanner[name as keyof Banner]) refuse('error_args', `${name} is not as it is kept`)
      // Since an edit sets the audit state to 1, an edited banner can't be switched on or off in
      // this state.
      if (banner.audit_status !== 2) refuse('error_args', 'it has not passed the audit')
      banner.status = status
    }
    return toResponse(banner, call)
  }),
)

answer<typeof DeleteBanner>()(
  'delete',
  { id: text },
  needs(58, ({ fields, project }) => {
    const banners = bannersOf(project)
    // `bannerOf` refuses an unknown id before anything is removed. An index of -1 would make
    // `splice` remove the last banner.
    banners.splice(banners.indexOf(bannerOf(project, fields.id)), 1)
  }),
)
