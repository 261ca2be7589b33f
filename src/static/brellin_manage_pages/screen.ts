// Scales the dashboard with the width of the screen. At 375 px, for which the pages are designed, the root font size is
// 16 px.

function setRootSize() {
  const { style, clientWidth } = document.documentElement
  style.fontSize = Math.max(11, 16 * Math.min(clientWidth / 375, 2)) + 'px'
}

export function startScreen() {
  setRootSize()
  addEventListener('resize', setRootSize)
}
