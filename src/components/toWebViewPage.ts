// Opens a page of the operations dashboard, by its route there, with the data that it starts from.
import { openFreely } from '@/platform/pages'

/** Whoever is shown the figures may see more of them. Without a title, the page has the whole screen. */
export const toWebViewPage = (title: string, page: string, data: object = {}) =>
  openFreely('/pages/WebView/WebView', {
    title,
    page,
    data: JSON.stringify(data),
    ...(!title && { hideNav: 'true' }),
  })
