// Loads what a page doesn't need at first once the page is visible.
import { defineAsyncComponent, type Component } from 'vue'
import { offerAnew } from '@/platform/pages'
import { Gone } from '@/platform/parts'
import { pause } from '@/utils/timing'

const SOON = 1000

/** An async component that keeps trying on a bad connection. */
export const patiently = <C extends Component>(loader: () => Promise<{ default: C }>) =>
  defineAsyncComponent<C>({
    loader,
    // If only a reload can help and the operator declines it, don't try again until the component is next needed.
    onError: (error, retry, fail) =>
      void (error instanceof Gone ? offerAnew().then(fail) : setTimeout(retry, 2000)),
  })

/** An async component that starts to load a second later. */
export const later = <C extends Component>(load: () => Promise<{ default: C }>) =>
  patiently(() => pause(SOON).then(load))

/** Prefetches what a tap will need. If that fails, the tap loads it. */
export const fetchAhead = (...loads: (() => Promise<unknown>)[]) =>
  void pause(SOON).then(() => Promise.allSettled(loads.map(load => load())))
