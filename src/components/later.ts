// The first look at a page comes first; what it can do without is fetched once it stands.
import { defineAsyncComponent, type Component } from 'vue'
import { pause } from '@/utils/timing'

type Load<C = unknown> = () => Promise<{ default: C }>
const SOON = 1000

/** A component that shows itself a little later. */
export const later = <C extends Component>(load: Load<C>) =>
  defineAsyncComponent(() => pause(SOON).then(load))

/** Fetches ahead what a tap will ask for. If that fails, the tap tries again. */
export const fetchAhead = (...loads: Load[]) =>
  void pause(SOON).then(() => Promise.allSettled(loads.map(load => load())))
