// The first look at a page comes first; what it can do without is fetched once it stands.
import { defineAsyncComponent, type Component } from 'vue'
import { offerAnew } from '@/platform/pages'
import { Gone } from '@/platform/parts'
import { pause } from '@/utils/timing'

const SOON = 1000

/** A component that comes with the connection: on a bad one it is asked for again and again. */
export const patiently = <C extends Component>(loader: () => Promise<{ default: C }>) =>
  defineAsyncComponent<C>({
    loader,
    // Whoever doesn't want to start anew is asked again only where it is needed next.
    onError: (error, retry, fail) =>
      void (error instanceof Gone ? offerAnew().then(fail) : setTimeout(retry, 2000)),
  })

/** A component that shows itself a little later. */
export const later = <C extends Component>(load: () => Promise<{ default: C }>) =>
  patiently(() => pause(SOON).then(load))

/** Fetches ahead what a tap will ask for. If that fails, the tap tries again. */
export const fetchAhead = (...loads: (() => Promise<unknown>)[]) =>
  void pause(SOON).then(() => Promise.allSettled(loads.map(load => load())))
