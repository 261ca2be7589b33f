import { defineProjectStore } from '.'

/** What the statistics page remembers between visits. It belongs to the chosen project. */
export const useStatisticalAnalysis = defineProjectStore('StatisticalAnalysis', {
  state: () => ({
    /** The last numbers of residents other than 0. If the server returns 0, the page keeps showing these. */
    HeaderContentData: { top: 0, maleCount: 0, femaleCount: 0 },
  }),
})
