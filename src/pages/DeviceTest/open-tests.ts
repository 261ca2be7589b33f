// Stores the open test orders on the phone, from before an order is created until the server confirms that it is over.
// So the operator can still end it after restarting the app, or after coming back from another page or project.
import { shallowReactive } from 'vue'
import type { TestOrder } from '@/api/device-test'
import { scopedKey } from '@/api/identity'
import { storage } from '@/platform/storage'

/** The purpose of an order: a test or a calibration. It is also part of the texts on the buttons. */
export type Purpose = '消费' | '校准'

/** The data that is needed to end an order, and to submit a test result for it. */
export type StoredOrder = Omit<TestOrder, 'consume_type' | 'app_bytes'>

export interface OpenTest {
  device_id: number
  purpose: Purpose
  /** 0: by water or power, 1: by time, 2: by use. */
  charge_mode: number
  overBluetooth: boolean
  /**
   * When the order was sent or, if there was no response, when waiting for it ended. In ms. Also identifies the order.
   */
  sentAt: number
  /** Missing if the creation got no response. The order may have been created nevertheless. */
  order?: StoredOrder
  /** The device's answer when it was ended over Bluetooth. Set until the server has received it. */
  lastWord?: string
}

/** Stored instead of an order when the device has none any more. */
type NoOrder = { sentAt?: undefined }
type Note = (OpenTest | NoOrder) & {
  /** In ms. Missing if the previous version of the app has stored the note. */
  notedAt?: number
}

/**
 * The latest note about each device, shared by all pages. If the phone's storage is full, they last as long as the app
 * is running.
 */
const notes = shallowReactive(new Map<string, Note>())

const DAY = 24 * 60 * 60_000
/** A note that there is no open order is stored for a day, so that other browser tabs forget the order, too. */
const isNeeded = ({ sentAt, notedAt = 0 }: Note) => !!sentAt || Date.now() - notedAt < DAY
const store = () => storage.set('tests', Object.fromEntries([...notes].filter(([, note]) => isNeeded(note))))

/**
 * Merges the notes with those that other browser tabs have stored. The latest note about a device counts. Notes that
 * are missing in the storage are stored again.
 */
export function syncTests() {
  for (const [key, stored] of Object.entries(storage.get<Record<string, Note>>('tests') ?? {})) {
    const note = notes.get(key)
    if (!note || (stored.notedAt ?? 0) > (note.notedAt ?? 0)) notes.set(key, stored)
  }
  store()
}

/**
 * Returns the devices on which the current operator has open orders in the current project. They may not remember the
 * device number.
 */
export const devicesWithOpenTest = () =>
  [...notes].flatMap(([key, note]) =>
    note.sentAt && key === scopedKey(note.device_id) ? note.device_id : [],
  )

/** The open order on a device, for the current operator and project. */
export function openTestOf(device_id: number) {
  const key = scopedKey(device_id)
  return {
    key,
    get test() {
      const note = notes.get(key)
      return note?.sentAt ? note : undefined
    },
    /** Stores a new order, or that there is none. Returns the previous one. */
    put(test: OpenTest | NoOrder = {}) {
      syncTests()
      const previousTest = this.test
      // The new note must be the latest one, even if the phone's clock has been set back.
      notes.set(key, { ...test, notedAt: Math.max(Date.now(), (notes.get(key)?.notedAt ?? 0) + 1) })
      store()
      return previousTest
    },
    /** Whether another order has been started since, here or in another browser tab. */
    isReplaced({ sentAt }: OpenTest) {
      syncTests()
      return !!this.test && this.test.sentAt !== sentAt
    },
    /** Replaces this order by another one or by none, unless another browser tab has replaced it already. */
    replace({ sentAt }: OpenTest, next?: OpenTest) {
      syncTests()
      if (this.test?.sentAt === sentAt) this.put(next)
    },
  }
}
