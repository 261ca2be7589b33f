// Access to the back camera.
/**
 * Shows the camera's picture in a video element until the signal aborts. Returns a switch for the torch, if there is
 * one.
 */
export async function openCamera(video: HTMLVideoElement, signal: AbortSignal) {
  const stream = await navigator.mediaDevices.getUserMedia({
    video: { facingMode: 'environment', width: { ideal: 1280 }, height: { ideal: 720 } },
  })
  const [track] = stream.getVideoTracks()
  const release = () => track.stop()
  // The operator may have left while the camera was starting.
  if (signal.aborted) return release()
  signal.addEventListener('abort', release)
  video.srcObject = stream
  await video.play()
  const { torch } = (track.getCapabilities?.() ?? {}) as { torch?: boolean }
  if (torch) return (on: boolean) => track.applyConstraints({ advanced: [{ torch: on } as object] })
}
