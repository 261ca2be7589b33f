// What the app needs from the device. Implemented by browser.ts and shell.ts.
export interface HttpRequest {
  url: string
  method: string
  headers?: Record<string, string>
  body?: string
  /** In ms. */
  timeout: number
}

/** A response with any status. */
export interface HttpReply {
  status: number
  body: string
}

/** There was no response: no connection, a timeout, or the app cancelled the request. */
export class HttpError extends Error {
  constructor(readonly reason: 'offline' | 'timeout' | 'aborted') {
    super(reason)
  }
}

export interface SystemInfo {
  /** "android" or "ios". In a browser, whichever is closest, or "web". */
  platform: string
  /** Name and version of the operating system. */
  system: string
  model: string
}

export interface AppInfo {
  version: string
  versionCode: string
}

/** A file that was saved for the operator. */
export interface SavedFile {
  /** Where the operator finds the file. */
  place: string
  /** Opens the file in the phone's viewer, never inside the app. */
  open(): Promise<void>
}

/** How a payment ended. `unopened`: the payment provider couldn't be opened, so it knows nothing of the payment. */
export type PaymentReport = 'success' | 'failed' | 'cancelled' | 'unopened'

export interface Host {
  http(request: HttpRequest): Promise<HttpReply>
  /** Storage for secrets. Encrypted if the device supports it. */
  secrets: {
    get(key: string): Promise<string | null>
    set(key: string, value: string): Promise<void>
  }
  systemInfo(): Promise<SystemInfo>
  /**
   * The current position in WGS-84 coordinates. Rejects if the operator hasn't allowed it, or if it can't be
   * determined.
   */
  position(): Promise<{ longitude: number; latitude: number }>
  appInfo(): Promise<AppInfo>
  /** Sets light or dark text in the status bar. */
  statusBar(light: boolean): void
  lockOrientation(orientation: 'portrait' | 'landscape'): Promise<void>
  hideSplash(): Promise<void>
  /** Copies a text to the clipboard. */
  copy(text: string): Promise<void>
  /** Saves a picture, given as a data URL, in the photo album. Returns false if the operator hasn't allowed it. */
  savePicture(picture: string): Promise<boolean>
  /**
   * Downloads a file and saves it under this name where the operator can find it. `progress` is called with values from
   * 0 to 1 if the size is known.
   */
  saveFile(url: string, name: string, progress?: (done: number) => void): Promise<SavedFile>
  /**
   * Opens the payment provider with an order, and resolves when the operator comes back. Undefined if the provider
   * didn't report a result.
   */
  pay(address: string): Promise<PaymentReport | undefined>
  /** Opens an address outside the app: in the browser, or in the dialler for "tel:". */
  openOutside(url: string): void
  /** Listens to the device's back key. Browsers go back through their history instead. */
  onBackKey(back: () => void): void
  /** Loads the phone shell's Bluetooth module. Only for bluetooth.ts. */
  bluetooth?(): Promise<typeof import('./bluetooth-shell')>
  /** True in a browser. The app can then be open in several tabs, and a reload gets its newest version. */
  isBrowser: boolean
  /** True if a file input offers only the photo album, not the camera, unless it has the `capture` attribute. */
  albumOnly: boolean
  /** True if the app has to detect the back swipe from the edge of the screen itself. */
  swipesBack: boolean
  leave(): void
}
