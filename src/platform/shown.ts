import { ref } from 'vue'

/** False while another app covers this one. */
export const appShown = ref(!document.hidden)
document.addEventListener('visibilitychange', () => (appShown.value = !document.hidden))
