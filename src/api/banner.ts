// The banners in the residents' app. A tap on one opens either an external web page, or a page written in this app.
import { ASSET_ADDR } from '@/utils/settings'
import { call, type Paging } from './call'

/** Where a picture or a page is stored: on our servers, or at an external address. */
export const STORED = 1
export const LINKED = 3

/** The fields for saving a banner. */
export interface Content {
  title: string
  /** A new picture as Base64, or the URL of the stored one. */
  image: string
  /** An external link, or the HTML of the page. */
  detail: string
  description: string
  image_storage_location: number
  detail_storage_location: number
}

export interface Banner extends Content {
  id: string
  /** 1: visible to residents. */
  status: 0 | 1
  /** See `contentAudits`. The banner can only be made visible after it has passed the audit. */
  audit_status: number
  read_number: number
  created_time: string
}

const numbers = {
  image_storage_location: Number,
  detail_storage_location: Number,
  status: Number,
  audit_status: Number,
  read_number: Number,
}

export const GetBannerList = call<Paging, { rows: Banner[] }>('list', { numbers })
export const FindBannerById = call<{ id: string }, Banner>('findbyid', { numbers })
/** If there is no stored page, the response has no text. */
export const FindBannerContent = call<{ id: string }, string | true>('contentbyid')

/** A banner with its stored page. */
export type BannerWithPage = Banner & { content: string }

/** Whether the banner has a stored page. That page may also contain just a link. */
export const hasStoredPage = ({ detail_storage_location, detail }: Partial<Banner>) =>
  detail_storage_location !== LINKED || (!!ASSET_ADDR && !!detail?.includes(ASSET_ADDR))

/** Loads a banner with its page. If it only opens an external link, there is no page to load. */
export async function GetBannerWithPage(query: { id: string }): Promise<BannerWithPage> {
  const [banner, text] = await Promise.all([
    FindBannerById(query),
    FindBannerContent(query).catch((error: Error) => error),
  ])
  if (text instanceof Error && hasStoredPage(banner)) throw text
  return { ...banner, content: typeof text === 'string' ? text : '' }
}

export const CreateBanner = call<{ slider: Content & { creater: string; status: 0 } }>('create')
/** 2: only `status` has changed, 1: any other field. */
export const ModifyBanner = call<
  | { slider: Content & { id: string; status: 0 | 1 }; is_update: 2 }
  | { slider: Content & { id: string }; is_update: 1 },
  Partial<Banner>
>('modify', { numbers })
export const DeleteBanner = call<{ id: string }>('delete')
