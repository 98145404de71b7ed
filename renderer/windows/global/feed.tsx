/*
 * Draws the text of the global live session as a scrolling log that can follow its own end.
 * Segments, translations and settings come from the global store, while the words still being
 * spoken come in as a prop. useFollowing supplies the measured size, from which the font size is
 * derived, and tells whether the view is at the end and how to get back there. Each segment is
 * paired with its translation by key and handed to a memoised row.
 */
import { QmTooltipButton } from '@renderer/components/button/qm-tooltip-button'
import { LoadingSpinner } from '@renderer/components/display/loading-spinner'
import { useI18n } from '@renderer/components/text/use-i18n'
import { RealtimePreviewText, TranslationLoadingIndicator } from '@renderer/features/live/session/live-text'
import { useFollowing } from '@renderer/features/live/transcript/use-following'
import { useGlobalRealtimeData } from '@renderer/store/live/global.store'
import { I18nKey } from '@shared/i18n/keys'
import { resolveRealtimeSegmentKey } from '@shared/live/session-content'
import { RunningStatus } from '@shared/types/enums'
import { ArrowDown } from 'lucide-react'
import { memo, useEffect, useRef } from 'react'
import { getGlobalRealtimeAutoFontSize, secondaryFontSize } from './text-size'

const BOTTOM_THRESHOLD = 48

/**
 * All props are plain values, so memo can skip rows in which nothing changed while new words come
 * in. An object built on each render would defeat that.
 */
interface SegmentRowsProps {
  text: string
  translation?: string
  isAwaited: boolean
  /**
   * Font size of the main text. It serves only to derive the smaller size of an original that has
   * its translation below it.
   */
  size: number
}

/** A translation takes the first place, with the original above it. */
const SegmentRows = memo(({ text, translation, isAwaited, size }: SegmentRowsProps) => (
  <li className="gr-segment space-y-1">
    <p
      className={translation ? 'text-white/60' : 'text-white/95'}
      style={translation ? { fontSize: secondaryFontSize(size), lineHeight: 1.16 } : undefined}
    >
      {isAwaited && <TranslationLoadingIndicator tone="inverse" />}
      {text}
    </p>
    {translation && <p className="text-white/95">{translation}</p>}
  </li>
))

/** The session's text, oldest first, and what is being said now. */
export function GlobalRealtimeFeed({ latestTranscribe }: { latestTranscribe: string }) {
  const t = useI18n()
  const { transcribes, translationMap, pendingTranslationIds, ui, sessionStatus } = useGlobalRealtimeData()
  const { box, text, size, isFollowing, onScroll, goToEnd } = useFollowing({
    isWanted: ui.isAutoScroll,
    bottomThreshold: BOTTOM_THRESHOLD,
  })
  // Set on the scrolling box and inherited from there, so a translation needs no size of its own.
  const fontSize = getGlobalRealtimeAutoFontSize(size, ui.fontSize)
  const isListening = sessionStatus === RunningStatus.Running
  // The preview counts as text too, so the example line goes with the first spoken words, before
  // there is a segment.
  const hasText = transcribes.length > 0 || latestTranscribe.trim()

  // Whether the session was running at the last render. It starts with the present value, so
  // opening the window in a running session does not count as a resume.
  const isResumed = useRef(isListening)
  // Runs after every render and updates the ref last, so the jump to the end happens once, when
  // the session starts to run. Without the ref, each render would pull back a reader who has
  // scrolled up.
  useEffect(() => {
    if (isListening && !isResumed.current && ui.isAutoScroll) goToEnd('instant')
    isResumed.current = isListening
  })

  return (
    <div className="relative min-h-0 flex-1">
      <div
        ref={box}
        role="log"
        aria-label={t(I18nKey.stream.title)}
        // biome-ignore lint/a11y/noNoninteractiveTabindex: it scrolls, also with the keyboard
        tabIndex={0}
        onScroll={onScroll}
        className="gr-scroll flex h-full flex-col overflow-y-auto px-6 pb-3 text-center font-bold"
        style={{ fontSize, lineHeight: 1.12 }}
      >
        <div ref={text} className="mt-auto shrink-0 space-y-2">
          <ol className="space-y-2">
            {transcribes.map((segment, index) => {
              // The translations and the list of pending ones both use this key. The React key of
              // the row is a separate matter, with the index as a fallback for a segment without
              // an id.
              const key = resolveRealtimeSegmentKey(segment)
              // Blank and missing are different here. A blank translation becomes '' and shows
              // neither a second line nor a loading sign, while undefined shows the sign as long
              // as the key is pending.
              const translation = ui.isEnableTranslation ? translationMap[key]?.trim() : undefined
              return (
                <SegmentRows
                  key={segment.id ?? `global-realtime-segment-${index}`}
                  text={segment.text}
                  translation={translation}
                  isAwaited={translation === undefined && ui.isEnableTranslation && pendingTranslationIds.includes(key)}
                  size={fontSize}
                />
              )
            })}
          </ol>
          {isListening && !hasText && <p className="text-white/60">{t(I18nKey.stream.subtitleExamples)}</p>}
          {isListening && (
            <div aria-hidden className="grid min-h-[1.12em] place-items-center text-white/60">
              {latestTranscribe.trim() ? (
                <RealtimePreviewText text={latestTranscribe} />
              ) : (
                <LoadingSpinner size={Math.max(14, Math.round(fontSize * 0.82))} />
              )}
            </div>
          )}
        </div>
      </div>
      {ui.isAutoScroll && !isFollowing && (
        <QmTooltipButton
          size="icon"
          variant="ghost"
          tooltip={I18nKey.common.scrollToDown}
          className="absolute right-3 bottom-2 rounded-full bg-white/15 text-white hover:bg-white/25"
          leftSection={<ArrowDown size={16} />}
          onClick={() => goToEnd('smooth')}
        />
      )}
    </div>
  )
}
