// The operations dashboard. This is a separate web page, which the app shows in a frame. Each page of the dashboard has
// its own frame. It can use the app's components and calls, because it lets the app send the requests and open other
// pages.
//
// To add a page, start with pages/Example.vue:
// - Add it to routes.ts. Then `#/pages/WebView/WebView?page=…&data={…}` opens it.
// - Add its endpoints to `src/api/dashboard.ts`, and the topic of those that change something. The app rejects all
//   others.
// - To let the operator select a period, pass the result of `usePeriod` to `TimePick`, and to `useAsyncData` as the
//   query. See pages/WaterAnalysis.
// - Import the components from components/ here. Without an import, a name refers to the app's component: there is a
//   `LineChart` in both.
import { createApp } from 'vue'
import { provideSender } from '@/api/call'
import { texts } from '@/api/failure'
import { reportFault } from '@/api/log'
import { postToApp } from '@/platform/frame'
import { pinia } from '@/store'
import App from './App.vue'
import { send } from './request'
import { startScreen } from './screen'
import './style.css'

provideSender(send)
texts.lost = '结果未知，请刷新查看'
startScreen()
const app = createApp(App).use(pinia)
app.config.errorHandler = reportFault
addEventListener('unhandledrejection', ({ reason }) => reportFault(reason))
app.mount('#app')
postToApp('ready')
