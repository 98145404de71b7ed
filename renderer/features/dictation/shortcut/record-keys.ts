import { convertBrowserCodeToStandard, convertToCustomCode, getCurrentPlatform } from './key-names'

/** Time to go on with the same combination after letting go of all keys. */
const FINISH_DELAY_MS = 150

interface KeyRecorder {
  /** Gets the keys so far, in the order in which they were pressed. */
  onChange: (keys: string[]) => void
  /** Gets them as a shortcut stores them, once all are released. */
  onFinish: (keys: string[]) => void
}

export const toShortcutKeys = (keys: readonly string[]) => [...new Set(keys.map(convertToCustomCode))]

/** Whether a modifier that should be held was released unheard: the desktop had taken the combination for itself. */
function hasLostRelease(event: KeyboardEvent, held: ReadonlySet<string>): boolean {
  const isAlt = event.altKey || event.getModifierState('AltGraph')
  const isDown = { Control: event.ctrlKey, Shift: event.shiftKey, Alt: isAlt, Meta: event.metaKey }
  return Object.entries(isDown).some(([name, down]) => !down && (held.has(`${name}Left`) || held.has(`${name}Right`)))
}

/** Until it is stopped, every key in the window belongs to the recorder, also Escape. */
export function recordKeys({ onChange, onFinish }: KeyRecorder): () => void {
  // By their place: what a key types can change while it is held, when Shift is released first.
  const held = new Set<string>()
  let keys: string[] = []
  let timer: ReturnType<typeof setTimeout>
  const listening = new AbortController()
  const options = { capture: true, signal: listening.signal }

  function take(event: KeyboardEvent): void {
    event.preventDefault()
    event.stopImmediatePropagation()
    clearTimeout(timer)
  }

  function press(event: KeyboardEvent): void {
    take(event)
    if (hasLostRelease(event, held)) startAnew()
    held.add(event.code)
    const key = convertBrowserCodeToStandard(event, getCurrentPlatform())
    if (event.repeat || keys.includes(key)) return
    keys = [...keys, key]
    onChange(keys)
  }

  function release(event: KeyboardEvent): void {
    take(event)
    held.delete(event.code)
    if (held.size === 0 && keys.length > 0) {
      timer = setTimeout(() => onFinish(toShortcutKeys(keys)), FINISH_DELAY_MS)
    }
  }

  function startAnew(): void {
    clearTimeout(timer)
    held.clear()
    keys = []
    onChange(keys)
  }

  window.addEventListener('keydown', press, options)
  window.addEventListener('keyup', release, options)
  window.addEventListener('blur', startAnew, { signal: listening.signal })
  return () => {
    clearTimeout(timer)
    listening.abort()
  }
}
