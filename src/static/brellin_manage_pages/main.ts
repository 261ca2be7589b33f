// The operations dashboard: a web page of its own, which the app shows in a frame. Each of its pages is a new frame.
import { createApp } from 'vue'
import App from './App.vue'
import { tell } from './host'
import { startScreen } from './screen'
import './style.css'

startScreen()
createApp(App).mount('#app')
tell('ready')
