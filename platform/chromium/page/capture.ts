import type { Control } from './socket'

/** Made for voices. On the system's own sound they turn its volume down, and leave it there. */
const NO_VOICE_PROCESSING = { autoGainControl: false, echoCancellation: false, noiseSuppression: false }

/** Of the browser, for the page that captures. */
declare class CaptureController extends EventTarget {
  setFocusBehavior(behavior: 'focus-captured-surface' | 'no-focus-change'): void
}

/** Else the browser brings the window to the front, over the buttons that end its capture. Good for one request. */
function leaveInPlace(): { controller: CaptureController } {
  const controller = new CaptureController()
  controller.setFocusBehavior('no-focus-change')
  return { controller }
}

/** Lets the application, and not the browser's picker, say what a request to capture the screen gets. */
export function routeScreenCapture(control: Control): void {
  const { getDisplayMedia } = MediaDevices.prototype
  MediaDevices.prototype.getDisplayMedia = async function (options = {}) {
    const { video = true, audio } = options
    const kind = await control('chooseCapture', { videoRequested: Boolean(video), audioRequested: Boolean(audio) })
    if (!kind) throw new DOMException('Permission denied', 'NotAllowedError')
    // The browser takes a screen whenever one is on offer.
    const offer = {
      ...options,
      monitorTypeSurfaces: kind === 'screen' ? 'include' : 'exclude',
      systemAudio: 'include',
      audio: audio && { ...(audio === true ? {} : audio), ...NO_VOICE_PROCESSING },
    }
    const open = (request: DisplayMediaStreamOptions) => getDisplayMedia.call(this, { ...request, ...leaveInPlace() })
    return open(offer).catch((error: DOMException) => {
      // Without a sound server the picture alone is what there is.
      if (!audio || error.name !== 'NotReadableError') throw error
      return open({ ...offer, audio: false })
    })
  }
}
