// The banners that turn at the top of the residents' app. Each opens a web page of others, or one that is written here.
import { ASSET_ADDR } from '@/utils/settings'
import { call, type Paging } from './call'

/** Where something is kept: on our servers, or behind a link of others. */
export const STORED = 1
export const LINKED = 3

/** What a banner is saved with. */
export interface Content {
  title: string
  /** A new picture as Base64 text; one that is kept already, by its address. */
  image: string
  /** The link, or the whole page that residents see. */
  detail: string
  description: string
  image_storage_location: number
  detail_storage_location: number
}

export interface Banner extends Content {
  id: string
  /** 1: residents see it. */
  status: 0 | 1
  /** See `contentAudits`. Only who has passed can be switched on. */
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
/** Where nothing is kept, there comes no text. */
export const FindBannerContent = call<{ id: string }, string | true>('contentbyid')

/** With the text that is kept for it. */
export type WholeBanner = Banner & { content: string }

/** A link can be kept as such a text, too. */
export const isKept = ({ detail_storage_location, detail }: Partial<Banner>) =>
  detail_storage_location !== LINKED || (!!ASSET_ADDR && !!detail?.includes(ASSET_ADDR))

/** One that only opens a link needs no text. */
export async function GetWholeBanner(asked: { id: string }): Promise<WholeBanner> {
  const [banner, text] = await Promise.all([
    FindBannerById(asked),
    FindBannerContent(asked).catch((lost: Error) => lost),
  ])
  if (text instanceof Error && isKept(banner)) throw text
  return { ...banner, content: typeof text === 'string' ? text : '' }
}

export const CreateBanner = call<{ slider: Content & { creater: string; status: 0 } }>('create')
/** 2: only its `status` is new. 1: anything else can be. */
export const ModifyBanner = call<
  | { slider: Content & { id: string; status: 0 | 1 }; is_update: 2 }
  | { slider: Content & { id: string }; is_update: 1 },
  Partial<Banner>
>('modify', { numbers })
export const DeleteBanner = call<{ id: string }>('delete')
