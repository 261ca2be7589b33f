import { featureStore } from '.'

/** What the statistics page keeps of a project between its visits. */
export const useStatisticalAnalysis = featureStore('StatisticalAnalysis', {
  state: () => ({
    /** The residents as the server last counted any: they stay where it then counts none. */
    HeaderContentData: { top: 0, maleCount: 0, femaleCount: 0 },
  }),
})
