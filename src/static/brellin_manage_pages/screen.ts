// Sizes grow with the screen: designs are 375 px wide, with a root font of 16 px.

function setRootSize() {
  const { style, clientWidth } = document.documentElement
  style.fontSize = Math.max(11, 16 * Math.min(clientWidth / 375, 2)) + 'px'
}

export function startScreen() {
  setRootSize()
  addEventListener('resize', setRootSize)
}
