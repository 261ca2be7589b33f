// What the pages of the banners share.
import dayjs from 'dayjs'
import { GetBannerList, isKept, LINKED, type Banner, type WholeBanner } from '@/api/banner'
import type { Period } from '@/api/home'
import { need } from '@/store/permission'
import { EnumPermissionNames } from '@/utils/permissions'
import { toList } from '@/utils/values'

/** Of a long remark, the list shows the beginning. */
export const shortRemark = (remark: string) => (remark.length > 80 ? remark.slice(0, 30) + '...' : remark)

/** Anything else could run in the app, or open another one. */
export const isWebLink = (link: string) => /^https?:\/\/[^/\s]\S*$/i.test(link)

/** What a banner opens: a link, or the page that is written for it. */
export function targetOf(banner: Partial<WholeBanner>) {
  const { detail_storage_location, detail, content = '' } = banner
  if (detail_storage_location !== LINKED) return { outside: false, link: '', content }
  return { outside: true, link: ((isKept(banner) ? content : detail) ?? '').trim(), content: '' }
}

/** The ids of all banners of a title and remark, the newest first. Older ones can have moved up. */
export async function findBanners({ title, remark }: { title: string; remark: string }, { start }: Period) {
  need(EnumPermissionNames.公告查询)
  return toList<Banner>(await GetBannerList({ page_index: 1, page_size: 20 }))
    .filter(banner => banner.title === title && shortRemark(banner.description ?? '') === remark)
    .filter(banner => !dayjs(banner.created_time).isBefore(start))
    .map(({ id }) => id)
}
