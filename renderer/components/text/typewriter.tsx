import { useListenWindowFocus } from '@renderer/utils/use-listen-window-focus'
import { useEffect, useLayoutEffect, useRef, useState } from 'react'
import './typewriter.css'

interface TypewriterProps {
  texts: readonly string[]
  /** Seconds before the first character. */
  delay?: number
  /** Seconds for 80 characters, forwards or back. */
  duration?: number
}

const COUNTER_END = 80
const REST_SECONDS = 0.5

/** What shows after so many seconds. Each phrase grows, rests, shrinks and rests. */
export function typedText(seconds: number, { texts, delay = 0.5, duration = 3 }: TypewriterProps): string {
  const running = seconds - delay
  if (running <= 0 || texts.length === 0) return ''
  const pass = 2 * (duration + REST_SECONDS)
  const at = running % pass
  const shrunk = Math.max(0, at - duration - REST_SECONDS)
  const counter = Math.max(0, Math.min(at, duration) - shrunk) * (COUNTER_END / duration)
  // A phrase is over as soon as it has shrunk to nothing; the rest that follows shows nothing either.
  return (texts[Math.floor(running / pass) % texts.length] ?? '').slice(0, Math.round(counter))
}

/** The phrases in turn, typed and taken back without end. */
export function RedoAnimateText(props: TypewriterProps) {
  const [shown, setShown] = useState('')
  const latest = useRef(props)
  const { mainIsFocus } = useListenWindowFocus()
  useLayoutEffect(() => {
    latest.current = props
  })
  useEffect(() => {
    // A dialog may stay open for weeks, behind other windows or in the tray.
    if (!mainIsFocus) return
    const start = performance.now()
    let frame = 0
    const draw = () => {
      setShown(typedText((performance.now() - start) / 1000, latest.current))
      frame = requestAnimationFrame(draw)
    }
    draw()
    return () => cancelAnimationFrame(frame)
  }, [mainIsFocus])
  return <span className="whitespace-pre-wrap">{shown}</span>
}

export function Typewriter(props: TypewriterProps) {
  return (
    <p className="min-h-[2lh] w-full text-center text-sm text-white">
      <RedoAnimateText {...props} />
      <span aria-hidden className="qm-typewriter-cursor" />
    </p>
  )
}
