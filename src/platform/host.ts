// What the app needs of the device it runs on. A browser and the phone shell each have their own way to give it.
export interface HttpRequest {
  url: string
  method: string
  headers?: Record<string, string>
  body?: string
  /** In milliseconds. */
  timeout: number
}

/** A reply of any status; its body is kept as text. */
export interface HttpReply {
  status: number
  body: string
}

/** No reply came: there is no connection, it took too long, or the app itself gave up. */
export class HttpError extends Error {
  constructor(readonly reason: 'offline' | 'timeout' | 'aborted') {
    super(reason)
  }
}

export interface SystemInfo {
  /** "android" or "ios"; in a browser the one that comes nearest, or "web". */
  platform: string
  /** The system's name and version. */
  system: string
  model: string
}

export interface AppInfo {
  version: string
  versionCode: string
}

/** A file that was kept for the operator. */
export interface SavedFile {
  /** Where they find it again. */
  place: string
  /** Shows it in the phone's viewer, never in the app itself. */
  open(): Promise<void>
}

/** How a payment ended. `unopened`: the payment provider could not be opened, and has heard of nothing. */
export type PaymentReport = 'success' | 'failed' | 'cancelled' | 'unopened'

export interface Host {
  http(request: HttpRequest): Promise<HttpReply>
  /** Storage for secrets, protected by the device where it can. */
  secrets: {
    get(key: string): Promise<string | null>
    set(key: string, value: string): Promise<void>
  }
  systemInfo(): Promise<SystemInfo>
  /** Where it is, as satellites count (WGS-84). It fails where the operator keeps the app out of it, or nothing comes. */
  position(): Promise<{ longitude: number; latitude: number }>
  appInfo(): Promise<AppInfo>
  /** Light or dark status-bar text, for what lies behind it. */
  statusBar(light: boolean): void
  lockOrientation(orientation: 'portrait' | 'landscape'): Promise<void>
  hideSplash(): Promise<void>
  /** Puts a text on the clipboard. */
  copy(text: string): Promise<void>
  /** Puts a picture, given as a data URL, into the photo album. False: the operator keeps the app out of it. */
  savePicture(picture: string): Promise<boolean>
  /**
   * Downloads what lies at an address, and keeps it under this name where the operator finds it again. `progress` hears how
   * much of it has come, from 0 to 1, where its size is known.
   */
  saveFile(url: string, name: string, progress?: (done: number) => void): Promise<SavedFile>
  /**
   * Opens the payment provider at the address of an order, and waits for the operator to come back from there. Nothing:
   * they did, and the provider didn't say how it ended.
   */
  pay(address: string): Promise<PaymentReport | undefined>
  /** Opens an address outside the app: the system's browser, or its dialler for "tel:". */
  openOutside(url: string): void
  /** The device's own back key; a browser's works through its history. */
  onBackKey(back: () => void): void
  /** The shell's way to devices nearby; a browser has its own. Only bluetooth.ts asks for it. */
  bluetooth?(): Promise<typeof import('./bluetooth-shell')>
  /** True where a file field opens the album alone, unless it is told to take a photo. */
  albumOnly: boolean
  /** True where the app itself has to watch for the swipe that closes a page. */
  swipesBack: boolean
  leave(): void
}
