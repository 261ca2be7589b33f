// The orders that were opened on devices for a test. The phone keeps each from before its start until the server says that
// it is over: whoever starts the app anew, or comes back from another page or project, can end it.
import { shallowReactive } from 'vue'
import type { TestOrder } from '@/api/device-test'
import { ownKey } from '@/api/identity'
import { storage } from '@/platform/storage'

/** What an order was opened for, in the words of its buttons. */
export type Purpose = '消费' | '校准'

/** What ending an order, and judging the device after it, takes. */
export type KeptOrder = Omit<TestOrder, 'consume_type' | 'app_bytes'>

export interface OpenTest {
  device_id: number
  purpose: Purpose
  /** 0: by water or power, 1: by time, 2: by use. */
  charge_mode: number
  overBluetooth: boolean
  sentAt: number
  /** None: its start got no answer. It may be open all the same. */
  order?: KeptOrder
  /** What the device said when it was ended over Bluetooth, until the server has heard it. */
  lastWord?: string
}

type Tests = Record<string, OpenTest | undefined>

/** Where all pages look. On a phone that keeps nothing, it lasts as long as the app runs. */
const tests = shallowReactive<Tests>({})

const asKept = () => JSON.stringify(storage.get<Tests>('tests') ?? {})
/** As they were kept when this was last compared. A full phone keeps nothing new: that is no change. */
let known = '{}'

/** Another tab of the browser may have started or ended some since. */
export function readTests() {
  const now = asKept()
  if (now === known) return
  known = now
  const kept: Tests = JSON.parse(now)
  for (const key of Object.keys({ ...tests, ...kept })) tests[key] = kept[key]
}

/** Where the operator of now has left one open in the project of now: who comes back may not know the number. */
export const openDevices = () =>
  Object.values(tests).flatMap(test => (test && tests[ownKey(test.device_id)] === test ? test.device_id : []))

/** Where the order of a device stands, for the operator and the project of now. */
export function openTestOf(device_id: number) {
  const key = ownKey(device_id)
  return {
    key,
    get test() {
      return tests[key]
    },
    set test(test) {
      readTests()
      tests[key] = test
      storage.set('tests', tests)
      known = asKept()
    },
  }
}
