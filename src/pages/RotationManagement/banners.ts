// What the pages of the banners share.
import { LINKED, List, type Banner, type WholeBanner } from '@/api/banner'
import { ASSET_ADDR } from '@/utils/settings'
import { toList } from '@/utils/values'

/** Of a long remark, the list shows the beginning. */
export const shortRemark = (remark: string) => (remark.length > 80 ? remark.slice(0, 30) + '...' : remark)

/** Anything else could run in the app, or open another one. */
export const isWebLink = (link: string) => /^https?:\/\/[^/\s]\S*$/i.test(link)

/** What a banner opens: a link, or the page that is written for it. */
export function targetOf({ detail_storage_location, detail, content }: WholeBanner) {
  if (detail_storage_location !== LINKED) return { outside: false, link: '', content }
  const isKept = ASSET_ADDR && detail?.includes(ASSET_ADDR)
  return { outside: true, link: ((isKept ? content : detail) ?? '').trim(), content: '' }
}

/** The newest ones. */
export const listNewest = () => List({ page_index: 1, page_size: 10 })

/**
 * The id of a new banner that was sent without an answer, if it has arrived. Others may have its title: it is none of
 * those that were there `before`.
 */
export async function findSent({ title }: Pick<Banner, 'title'>, before?: { rows: Banner[] }) {
  // One too many can be deleted; one that was overwritten is lost.
  if (!before) return undefined
  const known = toList<Banner>(before).map(({ id }) => id)
  return toList<Banner>(await listNewest()).find(row => row.title === title && !known.includes(row.id))?.id
}
