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

/** The id of a new banner that was sent without an answer, if it has arrived. Residents can't have seen it yet. */
export async function findSent({ title, description }: Pick<Banner, 'title' | 'description'>) {
  const { rows } = await List({ page_index: 1, page_size: 10 })
  const isIt = (row: Banner) =>
    row.title === title && (row.description ?? '') === description && !row.status && !row.read_number
  return toList<Banner>(rows).find(isIt)?.id
}
