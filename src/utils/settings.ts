// The settings of this build. See .env for their meaning. Each must be written as `import.meta.env.NAME`. Otherwise,
// Vite would include all settings in the build, even unused ones.

export const DOMAIN_AUTH_SERVER_ADDR: string = import.meta.env.VITE_DOMAIN_AUTH_SERVER_ADDR
export const FACE_SERVER_ADDR: string = import.meta.env.VITE_FACE_SERVER_ADDR
export const PAY_SERVER_ADDR: string = import.meta.env.VITE_PAY_SERVER_ADDR
export const PM_APP_SECRET: string = import.meta.env.VITE_PMAPPSECRET
export const LOG_TRACK_ADDR: string = import.meta.env.VITE_LOG_TRACK_ADDR
export const ECOLOGY_ADDR: string = import.meta.env.VITE_ECOLOGY_ADDR
export const ADMIN_HOME_SETTING_ID: string = import.meta.env.VITE_ADMIN_HOME_SETTING_ID
/** The name of the manufacturer's maintenance group. Its operators see functions that others don't. */
export const MAINTENANCE_GROUP: string = import.meta.env.VITE_MAINTENANCE_GROUP
/** The ids of operator groups that see more fields and options on some pages. */
export const GROUP_IDS: Record<'Calvex运维', string> = {
  Calvex运维: import.meta.env.VITE_OPERATIONS_GROUP_ID,
}
/** The field with the download URL in the platform server's response about a new version of the app. */
export const UPDATE_ADDR_FIELD: string = import.meta.env.VITE_UPDATE_ADDR_FIELD
export const ASSET_ADDR: string = import.meta.env.VITE_ASSET_ADDR
/** The URL of the map's tiles, with {x}, {y} and {z}, and that of its web service. */
export const MAP_TILES_ADDR: string = import.meta.env.VITE_MAP_TILES_ADDR
export const MAP_SERVER_ADDR: string = import.meta.env.VITE_MAP_SERVER_ADDR
export const MAP_KEY: string = import.meta.env.VITE_MAP_KEY
/** The URL for paying an order at the payment provider. {order} is replaced with the order. */
export const CASHIER_ADDR: string = import.meta.env.VITE_CASHIER_ADDR
export const CARD_QR_HOST: string = import.meta.env.VITE_CARD_QR_HOST
/** What the QR codes of devices can contain: the URLs of our own pages, then those of partners' platforms. */
export const QR_TARGETS: { title: string; src?: string }[] = [
  { title: 'Brellin通用', src: import.meta.env.VITE_QR_COMMON_ADDR },
  { title: '支付宝', src: import.meta.env.VITE_QR_ALIPAY_ADDR },
  { title: '微信', src: import.meta.env.VITE_QR_WECHAT_ADDR },
  // This partner has no URL. The codes of its devices only contain a space.
  { title: import.meta.env.VITE_QR_PARTNER_A, src: ' ' },
  { title: import.meta.env.VITE_QR_PARTNER_B, src: import.meta.env.VITE_QR_PARTNER_B_ADDR },
  { title: import.meta.env.VITE_QR_PARTNER_C, src: import.meta.env.VITE_QR_PARTNER_C_ADDR },
  { title: import.meta.env.VITE_QR_PARTNER_D, src: import.meta.env.VITE_QR_PARTNER_D_ADDR },
]
/** The settings that begin with VITE_PATH_. Each replaces the path of an endpoint. Collected by vite.config.ts. */
export const PATHS: Record<string, string> | undefined = import.meta.env.PATHS
