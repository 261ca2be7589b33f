// The camera at the back of the device.
/** Shows what the camera sees, until the signal releases it. Gives the switch of its light, if it has one. */
export async function openCamera(video: HTMLVideoElement, until: AbortSignal) {
  const stream = await navigator.mediaDevices.getUserMedia({
    video: { facingMode: 'environment', width: { ideal: 1280 }, height: { ideal: 720 } },
  })
  const [track] = stream.getVideoTracks()
  const release = () => track.stop()
  // It may have taken longer to start than anyone waited.
  if (until.aborted) return release()
  until.addEventListener('abort', release)
  video.srcObject = stream
  await video.play()
  const { torch } = (track.getCapabilities?.() ?? {}) as { torch?: boolean }
  if (torch) return (on: boolean) => track.applyConstraints({ advanced: [{ torch: on } as object] })
}
