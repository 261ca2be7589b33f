// The diagram of a hot-water plant: a web page of its own, which the app shows in a frame. It holds no keys and asks no
// server: the app sends its two requests. It is kept small, for old phones in boiler rooms.
import { createApp } from 'vue'
import App from './App.vue'
import './style.css'

createApp(App).mount('#app')
