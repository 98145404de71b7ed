import koffi from 'koffi'
import { whisper } from './bindings'

const DEBUG_LEVEL = 1
/** The voice detector reports on every call. */
const CHATTER = /^whisper_vad_detect_speech/
/** The library accepts a file that ends before its weights, and then hears nothing in any audio. */
const NO_WEIGHTS = 'no tensors loaded from model file'

let sawEmptyModel = false

/**
 * Passes the library's log to standard error until the answered function is called.
 * Lines from other threads wait for this thread's event loop, so it must never block on them.
 */
export function forwardLibraryLog(): () => void {
  const { setLog } = whisper()
  const callback = koffi.register((level: number, text: string) => {
    sawEmptyModel ||= text.includes(NO_WEIGHTS)
    if (level !== DEBUG_LEVEL && !CHATTER.test(text)) process.stderr.write(text)
  }, 'LogCallback *')
  setLog(callback, null)
  return () => {
    setLog(null, null)
    koffi.unregister(callback)
  }
}

export function hasLoadedEmptyModel(): boolean {
  return sawEmptyModel
}
