/*
 * Shows the unfinished words in a box that fades in when recording begins and out when it ends.
 * The box depends on isRecording and not on the text, so it stays in place, empty, between two
 * utterances.
 */
import { AudioLines } from 'lucide-react'
import { AnimatePresence, domAnimation, LazyMotion, m, useReducedMotion } from 'motion/react'
import { RealtimePreviewText } from '../session/live-text'
import { buildRealtimeMotionState } from '../session/motion'

interface LivePreviewProps {
  text: string
  isRecording: boolean
}

/** The words that are being recognised. They may still change, so no reader speaks them. */
export function RealtimeLivePreview({ text, isRecording }: LivePreviewProps) {
  // useReducedMotion can give null, which counts here as no wish for less motion.
  const movement = buildRealtimeMotionState(useReducedMotion() ?? false, {
    initial: { opacity: 0, y: 8, scale: 0.99 },
    animate: { opacity: 1, y: 0, scale: 1 },
    exit: { opacity: 0, y: 4, scale: 0.99 },
  })
  // AnimatePresence stays outside the condition, since it must outlive the box to play its exit.
  // With `initial={false}`, a box that is there at the first render appears without moving.
  return (
    <LazyMotion features={domAnimation}>
      <AnimatePresence initial={false}>
        {isRecording && (
          <m.div
            {...movement}
            aria-hidden
            data-testid="live-preview"
            className="flex min-h-10 items-start gap-2.5 rounded-lg border border-primary/25 bg-primary/5 px-3 py-2"
          >
            <AudioLines size={16} className="mt-1 shrink-0 text-primary motion-safe:animate-pulse" />
            <RealtimePreviewText
              text={text}
              className="min-h-6 select-text whitespace-pre-wrap break-words leading-relaxed"
            />
          </m.div>
        )}
      </AnimatePresence>
    </LazyMotion>
  )
}
