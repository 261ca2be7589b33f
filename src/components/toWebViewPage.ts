import { openPage } from '@/platform/pages'

/** Opens a page of the operations dashboard, by its route there, with the data that it starts from. */
export const toWebViewPage = (title: string, page: string, data: object = {}) =>
  openPage('/pages/WebView/WebView', { title, page, data: JSON.stringify(data) })
