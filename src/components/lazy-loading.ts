// Loads what a page doesn't need at first once the page is visible.
import { defineAsyncComponent, type Component } from 'vue'
import { ReloadRequiredError } from '@/platform/import-part'
import { offerReload } from '@/platform/pages'
import { pause } from '@/utils/timing'

const PREFETCH_DELAY = 1000

/** An async component that keeps trying on a bad connection. */
export const lazyComponent = <C extends Component>(loader: () => Promise<{ default: C }>) =>
  defineAsyncComponent<C>({
    loader,
    // If only a reload can help and the operator declines it, don't try again until the component is next needed.
    onError: (error, retry, fail) =>
      void (error instanceof ReloadRequiredError ? offerReload().then(fail) : setTimeout(retry, 2000)),
  })

/** An async component that starts to load a second later. */
export const deferredComponent = <C extends Component>(load: () => Promise<{ default: C }>) =>
  lazyComponent(() => pause(PREFETCH_DELAY).then(load))

/** Prefetches what a tap will need. If that fails, the tap loads it. */
export const prefetch = (...loads: (() => Promise<unknown>)[]) =>
  void pause(PREFETCH_DELAY).then(() => Promise.allSettled(loads.map(load => load())))
