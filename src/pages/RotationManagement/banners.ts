// Functions that the banner pages share.
import dayjs from 'dayjs'
import { GetBannerList, hasStoredPage, LINKED, type Banner, type BannerWithPage } from '@/api/banner'
import type { Period } from '@/api/home'
import { requirePermission } from '@/store/permission'
import { EnumPermissionNames } from '@/utils/permissions'
import { toList } from '@/utils/values'

/** Shortens a long remark for the list. */
export const shortRemark = (remark: string) => (remark.length > 80 ? remark.slice(0, 30) + '...' : remark)

/** Whether a link is a web address. Other links could run a script in the app, or open another app. */
export const isWebLink = (link: string) => /^https?:\/\/[^/\s]\S*$/i.test(link)

/** What a banner opens: an external link, or a page with its own text. */
export function targetOf(banner: Partial<BannerWithPage>) {
  const { detail_storage_location, detail, content = '' } = banner
  if (detail_storage_location !== LINKED) return { outside: false, link: '', content }
  return { outside: true, link: ((hasStoredPage(banner) ? content : detail) ?? '').trim(), content: '' }
}

/**
 * For `once`: finds the banners with this title and remark, newest first. Only those since `start`, because an older
 * one moves up onto this page when others are deleted.
 */
export async function findBanners({ title, remark }: { title: string; remark: string }, { start }: Period) {
  requirePermission(EnumPermissionNames.公告查询)
  return toList<Banner>(await GetBannerList({ page_index: 1, page_size: 20 }))
    .filter(banner => banner.title === title && shortRemark(banner.description ?? '') === remark)
    .filter(banner => !dayjs(banner.created_time).isBefore(start))
    .map(({ id }) => id)
}
