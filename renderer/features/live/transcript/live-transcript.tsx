/*
 * Puts together the view of a live session: a notice on top, the finished lines, the words still
 * being recognised, and a button back to the end. The projection hook writes incoming text and
 * translations to the store through the given actions, and the result returns as `data`. Only the
 * latest words and the session's notice come straight from the hook. Following the end is left to
 * useFollowing, whose refs must sit on the scrolling box and on its content.
 */
import { QmTooltipButton } from '@renderer/components/button/qm-tooltip-button'
import { ScrollArea } from '@renderer/components/scroll/scroll-area'
import { useI18n } from '@renderer/components/text/use-i18n'
import { type CalmLiveFields, isLiveStatus, type liveActions } from '@renderer/store/live/live-fields'
import { cn } from '@renderer/utils/cn'
import { I18nKey } from '@shared/i18n/keys'
import { RunningStatus } from '@shared/types/enums'
import type { LiveScope } from '@shared/types/live-scope'
import { ArrowDown } from 'lucide-react'
import type { ReactNode } from 'react'
import { LiveNotice } from '../session/live-notice'
import { useRealtimeSessionProjection } from '../session/use-session-projection'
import { RealtimeLivePreview } from './live-preview'
import { RealtimeTranscriptFeed } from './transcript-feed'
import { useFollowing } from './use-following'

interface LiveTranscriptProps {
  scope: LiveScope
  /** Names the text for screen readers: a translation key. */
  label: string
  data: CalmLiveFields
  /**
   * Picks just the actions the projection needs, so any store built with liveActions can supply
   * them.
   */
  actions: Pick<
    ReturnType<typeof liveActions>,
    'setContentSnapshot' | 'appendSegments' | 'addTranslations' | 'setPendingTranslationIds' | 'setTranslationConfigKey'
  >
  /** What only this source can lack: a translation key. */
  notice?: string
  /** Shown while there is no text and no session. */
  children?: ReactNode
}

/** The text of a live session, which follows the speaker until the user scrolls up. */
export function LiveTranscript({ scope, label, data, actions, notice, children }: LiveTranscriptProps) {
  const { transcribes, translationMap, isEnableTranslation, autoScroll, runningInfo } = data
  const t = useI18n()
  const { latestTranscribe, notice: told } = useRealtimeSessionProjection({
    scope,
    ...actions,
    // Only the key of the policy is kept in the store; the rest of it is not used here.
    onPolicyChange: ({ configKey }) => actions.setTranslationConfigKey(configKey),
  })

  const { box, text, isFollowing, onScroll, goToEnd } = useFollowing({ isWanted: autoScroll })
  // Ends as soon as stopping begins. With status Running and isStopping true, the preview goes
  // away, but hasSession below remains true.
  const isRecording = runningInfo.status === RunningStatus.Running && !runningInfo.isStopping
  // Stopping counts as a session even when the status is already Closed, because the last words
  // may still come. Until then the notice stays and the children stay hidden.
  const hasSession = isLiveStatus(runningInfo.status) || runningInfo.isStopping
  const hasText = transcribes.length > 0
  // An empty transcript has no end to return to, so the button needs text as well. While not shown
  // it remains in the page, inert, so that it can fade; a click turns following on again and
  // scrolls down.
  const isButtonShown = hasText && !isFollowing
  // The caller's notice goes before the session's own, which is used only when the first is null
  // or undefined. Without a session neither is shown.
  return (
    <section className="relative flex min-h-0 flex-1 flex-col">
      <LiveNotice text={hasSession ? (notice ?? told) : undefined} className="mb-2" />
      <ScrollArea
        className="flex-1"
        viewportRef={box}
        viewportProps={{ tabIndex: 0, role: 'region', 'aria-label': t(label) }}
        onScroll={onScroll}
      >
        <div ref={text} className="flex min-h-full flex-col gap-3 py-1 pr-3">
          <RealtimeTranscriptFeed
            transcribes={transcribes}
            translationMap={translationMap}
            pendingTranslationIds={data.pendingTranslationIds}
            isTranslationEnabled={isEnableTranslation}
            showTimes={data.isUseDetailMode}
          />
          <RealtimeLivePreview text={latestTranscribe} isRecording={isRecording} />
        </div>
      </ScrollArea>
      {!hasText && !hasSession && children}
      <QmTooltipButton
        size="icon"
        variant="outline"
        tooltip={I18nKey.common.scrollToDown}
        leftSection={<ArrowDown size={16} />}
        inert={!isButtonShown}
        onClick={() => goToEnd('smooth')}
        className={cn(
          'absolute right-5 bottom-5 rounded-full bg-popover shadow-md transition duration-200',
          !isButtonShown && 'translate-y-2 opacity-0',
        )}
      />
    </section>
  )
}
