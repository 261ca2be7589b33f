// The diagram of a hot-water plant. This is a separate web page, which the app shows in a frame. It has no keys, so it
// lets the app send its two requests. It is kept small, because it is used on old phones in boiler rooms.
import { createApp } from 'vue'
import App from './App.vue'
import './style.css'

createApp(App).mount('#app')
