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
  /** Of a start without an answer: when that was lost. */
  sentAt: number
  /** None: its start got no answer. It may be open all the same. */
  order?: KeptOrder
  /** What the device said when it was ended over Bluetooth, until the server has heard it. */
  lastWord?: string
}

/** Nothing is open there any more. */
type None = { sentAt?: undefined }
type Note = (OpenTest | None) & { notedAt: number }

/** What was noted last of each device, where all pages look. What the phone can't keep lasts as long as the app runs. */
const notes = shallowReactive<Record<string, Note | undefined>>({})

const DAY = 24 * 60 * 60_000
/** That nothing is open is worth a note only as long as another tab may think otherwise. */
const isKept = (note?: Note) => note?.sentAt || Date.now() - note!.notedAt < DAY
const keep = () =>
  storage.set('tests', Object.fromEntries(Object.entries(notes).filter(([, note]) => isKept(note))))

/** Other tabs of the browser note, too: the newest counts. What is missing there says nothing, and is kept anew. */
export function syncTests() {
  for (const [key, note] of Object.entries(storage.get<Record<string, Note>>('tests') ?? {}))
    if (!notes[key] || note.notedAt > (notes[key].notedAt ?? 0)) notes[key] = note
  keep()
}

/** Where the operator of now has left one open in the project of now: who comes back may not know the number. */
export const openDevices = () =>
  Object.values(notes).flatMap(note =>
    note?.sentAt && notes[ownKey(note.device_id)] === note ? note.device_id : [],
  )

/** Where the order of a device stands, for the operator and the project of now. */
export function openTestOf(device_id: number) {
  const key = ownKey(device_id)
  return {
    key,
    get test() {
      const note = notes[key]
      return note?.sentAt ? note : undefined
    },
    /** Gives what was open before. */
    put(test: OpenTest | None = {}) {
      syncTests()
      const former = this.test
      // The phone's clock may have been put back.
      notes[key] = { ...test, notedAt: Math.max(Date.now(), (notes[key]?.notedAt ?? 0) + 1) }
      keep()
      return former
    },
    /** The next one has begun, here or in another tab. */
    isPast({ sentAt }: OpenTest) {
      syncTests()
      return !!this.test && this.test.sentAt !== sentAt
    },
    /** Puts the next one, or none, in its place: unless another tab has done so meanwhile. */
    replace({ sentAt }: OpenTest, next?: OpenTest) {
      syncTests()
      if (this.test?.sentAt === sentAt) this.put(next)
    },
  }
}
