// The way to the app around this page.
import { onTold, tell } from '@/platform/frame'
import { diagramRequest, type DiagramAnswer, type DiagramRequestName } from '@/utils/plant-diagram'

let device_id = ''
const waiting = new Map<string, (answer: DiagramAnswer) => void>()

/** Says that the page is there, and begins once the app has told which plant it shows. */
export function start(begin: () => void) {
  onTold(({ action, payload }) => {
    if (action === 'device_id') {
      device_id = String(payload)
      begin()
    }
    if (action === 'response') {
      const answer = payload as DiagramAnswer
      waiting.get(answer.key ?? '')?.(answer)
    }
  })
  tell('ready')
  tell('shown')
}

/** Has the app send a request. The app gives it up in time, and says so: this never fails. */
export const request = (name: DiagramRequestName) =>
  new Promise<DiagramAnswer>(resolve => {
    const asked = diagramRequest(name, device_id)
    waiting.set(asked.key, resolve)
    tell('request', asked)
  })

export const goBack = () => tell('back')
