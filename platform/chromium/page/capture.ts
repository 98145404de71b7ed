import type { Control } from './socket'

/** Lets the application, and not the browser's picker, say what a request to capture the screen gets. */
export function routeScreenCapture(control: Control): void {
  const { getDisplayMedia } = MediaDevices.prototype
  MediaDevices.prototype.getDisplayMedia = async function (options = {}) {
    const { video = true, audio } = options
    const kind = await control('chooseCapture', { videoRequested: Boolean(video), audioRequested: Boolean(audio) })
    if (!kind) throw new DOMException('Permission denied', 'NotAllowedError')
    // The browser takes a screen whenever one is on offer.
    const offer = { ...options, monitorTypeSurfaces: kind === 'screen' ? 'include' : 'exclude' }
    return getDisplayMedia.call(this, offer)
  }
}
