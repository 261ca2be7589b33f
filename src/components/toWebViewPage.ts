// Opens a page of the operations dashboard by its route, with initial data.
import { openUnchecked } from '@/platform/pages'

/**
 * Opened without a permission check: an operator who can see the figures may also see the details. Without a title, the
 * page fills the whole screen.
 */
export const toWebViewPage = (title: string, page: string, data: object = {}) =>
  openUnchecked('/pages/WebView/WebView', {
    title,
    page,
    data: JSON.stringify(data),
    ...(!title && { hideNav: 'true' }),
  })
