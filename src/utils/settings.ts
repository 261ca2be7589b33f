// The settings of this build; .env tells what each of them means. Each is named in full: so the build holds no others.

export const DOMAIN_AUTH_SERVER_ADDR: string = import.meta.env.VITE_DOMAIN_AUTH_SERVER_ADDR
export const FACE_SERVER_ADDR: string = import.meta.env.VITE_FACE_SERVER_ADDR
export const PAY_SERVER_ADDR: string = import.meta.env.VITE_PAY_SERVER_ADDR
export const PM_APP_SECRET: string = import.meta.env.VITE_PMAPPSECRET
export const LOG_TRACK_ADDR: string = import.meta.env.VITE_LOG_TRACK_ADDR
export const ECOLOGY_ADDR: string = import.meta.env.VITE_ECOLOGY_ADDR
export const ADMIN_HOME_SETTING_ID: string = import.meta.env.VITE_ADMIN_HOME_SETTING_ID
/** The name of the operators' group that looks after all projects. */
export const MAINTENANCE_GROUP: string = import.meta.env.VITE_MAINTENANCE_GROUP
/** The ids of operators' groups that pages treat apart. */
export const GROUP_IDS: Record<'Calvex运维', string> = {
  Calvex运维: import.meta.env.VITE_OPERATIONS_GROUP_ID,
}
/** The field in which the platform server tells where a new version of the app lies. */
export const UPDATE_ADDR_FIELD: string = import.meta.env.VITE_UPDATE_ADDR_FIELD
export const ASSET_ADDR: string = import.meta.env.VITE_ASSET_ADDR
/** The address of the map's tiles, with {x}, {y} and {z}, and that of its web service. */
export const MAP_TILES_ADDR: string = import.meta.env.VITE_MAP_TILES_ADDR
export const MAP_SERVER_ADDR: string = import.meta.env.VITE_MAP_SERVER_ADDR
export const MAP_KEY: string = import.meta.env.VITE_MAP_KEY
/** Where the payment provider takes an order, which stands for {order}. */
export const CASHIER_ADDR: string = import.meta.env.VITE_CASHIER_ADDR
export const CARD_QR_HOST: string = import.meta.env.VITE_CARD_QR_HOST
/** What the QR codes of devices can say: the addresses of our pages, then those of partners' platforms. */
export const QR_TARGETS: { title: string; src?: string }[] = [
  { title: 'Brellin通用', src: import.meta.env.VITE_QR_COMMON_ADDR },
  { title: '支付宝', src: import.meta.env.VITE_QR_ALIPAY_ADDR },
  { title: '微信', src: import.meta.env.VITE_QR_WECHAT_ADDR },
  // Its devices say nothing but a blank.
  { title: import.meta.env.VITE_QR_PARTNER_A, src: ' ' },
  { title: import.meta.env.VITE_QR_PARTNER_B, src: import.meta.env.VITE_QR_PARTNER_B_ADDR },
  { title: import.meta.env.VITE_QR_PARTNER_C, src: import.meta.env.VITE_QR_PARTNER_C_ADDR },
  { title: import.meta.env.VITE_QR_PARTNER_D, src: import.meta.env.VITE_QR_PARTNER_D_ADDR },
]
/** Those that begin with VITE_PATH_, as far as they are set; vite.config.ts gathers them. */
export const PATHS: Record<string, string> | undefined = import.meta.env.PATHS
