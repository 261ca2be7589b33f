// The requests of the diagram of a hot-water plant. The diagram is a web page in a frame, and lets the app send its
// requests. The app only accepts these two.
export const diagramRequests = ['unit_info', 'get_unit_data'] as const
export type DiagramRequestName = (typeof diagramRequests)[number]

/** Creates a request. The app only uses `url` and `key` to recognise it, and then sends its own request. */
export const diagramRequest = (name: DiagramRequestName, device_id: string) => ({
  url: '/adminapi/unit_monitoring/' + name,
  key: name + device_id,
  data: { device_id },
  type: 'get',
  headers: { 'content-type': 'application/json' },
})
export type DiagramRequest = ReturnType<typeof diagramRequest>

/** The result of a request, with the same key. */
export interface DiagramAnswer {
  key?: string
  ok: boolean
  value?: unknown
  /** Why the request has failed. */
  text?: string
}
