/*
 * Shows the dictated text in a box that grows with its lines up to a fixed height and scrolls from
 * there on. The text goes to IncrementalAnimatedText for display, while an effect runs after each
 * change of the text and moves the scroll area to its end.
 */
import { ScrollArea } from '@renderer/components/scroll/scroll-area'
import { DICTATION_SPOTLIGHT_WINDOW } from '@shared/dictation/window-sizes'
import { m } from 'motion/react'
import { useEffect, useRef } from 'react'
import { IncrementalAnimatedText } from './incremental-animated-text'
import type { TextAnimation } from './text-animations'

/**
 * One line height serves both the paragraph and the height limit of the scroll area, so the limit
 * is a whole number of lines.
 */
const { lineHeight, maxVisibleLines, contentPadding } = DICTATION_SPOTLIGHT_WINDOW

interface SpotlightTextAreaProps {
  text: string
  animationType?: TextAnimation
}

/** Keeps the newest words in view. */
export function SpotlightTextArea({ text, animationType }: SpotlightTextAreaProps) {
  const viewport = useRef<HTMLDivElement>(null)
  useEffect(() => {
    const area = viewport.current
    // By now the new words are laid out, so scrollHeight includes them. Text that still fits is
    // left alone.
    if (area && area.scrollHeight > area.clientHeight) area.scrollTo({ top: area.scrollHeight, behavior: 'smooth' })
  }, [text])
  return (
    <m.div
      data-testid="spotlight-transcribe-output"
      className="overflow-hidden"
      initial={{ height: 0, opacity: 0 }}
      animate={{ height: 'auto', opacity: 1, transition: { duration: 0.2, ease: 'easeOut' } }}
      exit={{ height: 0, opacity: 0, transition: { duration: 0.15, ease: 'easeIn' } }}
    >
      <div className="h-px bg-white/10" />
      {/* The padding does not scroll, so that whole lines show. */}
      <div style={{ paddingBlock: contentPadding }}>
        <ScrollArea viewportRef={viewport} style={{ maxHeight: maxVisibleLines * lineHeight }}>
          <p
            className="break-words text-sm text-white/90"
            style={{ paddingInline: contentPadding, lineHeight: `${lineHeight}px` }}
          >
            <IncrementalAnimatedText text={text} animationType={animationType} />
          </p>
        </ScrollArea>
      </div>
    </m.div>
  )
}
