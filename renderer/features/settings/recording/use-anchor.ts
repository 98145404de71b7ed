/*
 * Turns a one-time request in the windows store into a smooth scroll and a highlight of 1800 ms.
 */
import { useWindowActionsSelector, useWindowsStore } from '@renderer/store/windows.store'
import { useEffect, useRef, useState } from 'react'

const HIGHLIGHT_MS = 1800

export interface AnchoredSectionProps {
  anchorKey: string
  className: string
}

/** Brings the section into view that another screen asked for. Answers its anchor while it is highlighted. */
export function useAnchor(): string | null {
  const settingAnchor = useWindowsStore((store) => store.settingAnchor)
  const { setSettingAnchor } = useWindowActionsSelector()
  const [highlighted, setHighlighted] = useState<string | null>(null)
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)

  useEffect(() => {
    const section = settingAnchor && document.querySelector(`[data-setting-anchor="${CSS.escape(settingAnchor)}"]`)
    // A request whose section is not on the page stays in the store, as it is cleared only after a
    // hit.
    if (!section) return
    section.scrollIntoView({ behavior: 'smooth', block: 'start' })
    setHighlighted(settingAnchor)
    setSettingAnchor(null)
    clearTimeout(timer.current)
    timer.current = setTimeout(() => setHighlighted(null), HIGHLIGHT_MS)
  }, [settingAnchor, setSettingAnchor])
  // Kept apart because clearing the request reruns the effect above; a cleanup there would stop
  // the timer at once.
  useEffect(() => () => clearTimeout(timer.current), [])

  return highlighted
}
