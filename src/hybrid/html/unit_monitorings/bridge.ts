// Exchanges messages with the app, which shows this page in a frame.
import { onAppMessage, postToApp } from '@/platform/frame'
import { diagramRequest, type DiagramAnswer, type DiagramRequestName } from '@/utils/plant-diagram'

let device_id = ''
const pendingRequests = new Map<string, (answer: DiagramAnswer) => void>()

/**
 * Tells the app that the page has loaded. Calls `onReady` when the app has sent the number of the device that monitors
 * the plant.
 */
export function start(onReady: () => void) {
  onAppMessage(({ action, payload }) => {
    if (action === 'device_id') {
      device_id = String(payload)
      onReady()
    }
    if (action === 'response') {
      const answer = payload as DiagramAnswer
      pendingRequests.get(answer.key ?? '')?.(answer)
    }
  })
  postToApp('ready')
  postToApp('shown')
}

/** Lets the app send a request. This never rejects, because the app also answers if the request fails or times out. */
export const request = (name: DiagramRequestName) =>
  new Promise<DiagramAnswer>(resolve => {
    const message = diagramRequest(name, device_id)
    pendingRequests.set(message.key, resolve)
    postToApp('request', message)
  })

export const goBack = () => postToApp('back')
