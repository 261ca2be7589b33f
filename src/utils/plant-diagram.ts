// What the diagram of a hot-water plant asks of the app: two requests, and no others.
export const diagramRequests = ['unit_info', 'get_unit_data'] as const
export type DiagramRequestName = (typeof diagramRequests)[number]

/** The app goes by `url` and `key`, and sends the rest its own way. */
export const diagramRequest = (name: DiagramRequestName, device_id: string) => ({
  url: '/adminapi/unit_monitoring/' + name,
  key: name + device_id,
  data: { device_id },
  type: 'get',
  headers: { 'content-type': 'application/json' },
})
export type DiagramRequest = ReturnType<typeof diagramRequest>

/** What came of it, under the key that it was asked with. */
export interface DiagramAnswer {
  key?: string
  ok: boolean
  value?: unknown
  /** Why it failed. */
  text?: string
}
