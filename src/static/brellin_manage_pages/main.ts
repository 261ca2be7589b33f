// The operations dashboard: a web page of its own, which the app shows in a frame. Each of its pages is a new frame. What
// the app's pages are built of works here, too: the app around it sends the calls and opens the pages.
//
// pages/Example.vue is one to start from. A page stands in routes.ts here, and `#/pages/WebView/WebView?page=…&data={…}` opens
// it. What it asks for stands in `src/api/dashboard.ts`, changes with their topic: the app refuses everything else. What is
// `fetched` with the period of `usePeriod` loads anew when the `TimePick` in the head changes that; pages/WaterAnalysis does
// so. The pieces in components here are imported. The app's are found by their names: a `LineChart` without its import is
// the app's.
import { createApp } from 'vue'
import { provideSender } from '@/api/call'
import { texts } from '@/api/failure'
import { reportFault } from '@/api/log'
import { tell } from '@/platform/frame'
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
tell('ready')
