// Sizes grow with the screen: designs are 375 px wide, with a root font of 16 px.

function setRootSize() {
  const { style, clientWidth } = document.documentElement
  style.fontSize = Math.max(11, 16 * Math.min(clientWidth / 375, 2)) + 'px'
}

/** Two fingers, or two quick taps, would zoom the page inside the app. */
function watchTouches() {
  const active = { passive: false }
  let last = -Infinity
  addEventListener('touchstart', event => event.touches.length > 1 && event.preventDefault(), active)
  addEventListener(
    'touchend',
    event => {
      if (event.timeStamp - last <= 300) event.preventDefault()
      last = event.timeStamp
    },
    active,
  )
  addEventListener('gesturestart', event => event.preventDefault(), active)
}

export function startScreen() {
  setRootSize()
  addEventListener('resize', setRootSize)
  watchTouches()
}
