// Asks for a large picture: in the one that browsers choose the bars of a small code are too thin.
export const openCamera = () =>
  navigator.mediaDevices.getUserMedia({
    video: { facingMode: 'environment', width: { ideal: 1280 }, height: { ideal: 720 } },
  })

export const closeCamera = (camera?: MediaStream) => {
  for (const track of camera?.getTracks() ?? []) track.stop()
}

/** Asks for the camera again, and gives whether it is allowed. Browsers don't ask people who have refused for good. */
export async function allowCamera(): Promise<boolean> {
  try {
    closeCamera(await openCamera())
    return true
  } catch {
    return false
  }
}
