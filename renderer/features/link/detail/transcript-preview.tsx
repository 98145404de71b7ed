/*
 * Shows the beginning of a transcript, or what stands in for it: a spinner while work is going on,
 * or a note that there is nothing yet. The checks run in that order, so the later parts can count
 * on a transcript being there. During a retranscription an earlier finished transcript stays
 * readable under a notice. The full text is opened through a callback, and the component keeps no
 * state.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { DialogEmptyState } from '@renderer/components/display/dialog-empty-state'
import { LoadingSpinner } from '@renderer/components/display/loading-spinner'
import { ScrollArea } from '@renderer/components/scroll/scroll-area'
import { useI18n } from '@renderer/components/text/use-i18n'
import { formatLanguageLabel } from '@renderer/features/notes/detail/summary-items'
import { formatSegmentSecond } from '@renderer/utils/date'
import { I18nKey } from '@shared/i18n/keys'
import type { LinkTranscript } from '@shared/link/history'
import type { LinkTranscriptionTask } from '@shared/link/task'
import { LinkTranscriptionTranscriptStatus, LinkTranscriptionTaskStatus as Status } from '@shared/types/record-status'
import i18next from 'i18next'
import { FileText } from 'lucide-react'
import { formatDay, formatProgressValue } from '../task/formats'

/**
 * Decides how many segments are drawn and also whether the preview counts as partial; both have to
 * use the same number, or the count shown to the user would be wrong.
 */
const TRANSCRIPT_PREVIEW_SEGMENT_LIMIT = 10

const { linkTranscription: TEXTS } = I18nKey

interface TranscriptPreviewProps {
  status: Status
  /**
   * Null for a link without an active task; then there is neither a percentage nor a
   * retranscription notice.
   */
  task: LinkTranscriptionTask | null
  transcript: LinkTranscript | null
  isLoading: boolean
  language: string | undefined
  onOpenTranscript: () => void
}

/** What it says in place of words: a recording in which nobody speaks has a transcript, too. */
export const emptyTextOf = (transcript: LinkTranscript | null) =>
  transcript?.status === LinkTranscriptionTranscriptStatus.Completed
    ? I18nKey.watch.fsErrors.noSpeech
    : TEXTS.transcription.empty

/**
 * Begins with a space so that it can directly follow a text: a value of 42 gives ' 42%'. An
 * unknown value gives an empty string, which leaves the text as it is.
 */
const percentOf = (task: LinkTranscriptionTask | null) => {
  const value = formatProgressValue(task?.transcriptionProgress?.percentage)
  return value === null ? '' : ` ${value}%`
}

function Working({ task }: { task: LinkTranscriptionTask | null }) {
  const t = useI18n()
  return (
    <div role="status" className="flex h-full flex-col items-center justify-center gap-3 text-muted-foreground text-sm">
      <LoadingSpinner size={24} />
      <span className="tabular-nums">
        {t(TEXTS.status.processing)}
        {percentOf(task)}
      </span>
    </div>
  )
}

/**
 * Prefers segments, then the excerpt, then the text for an empty transcript. The excerpt is
 * trimmed first, so one made of blanks counts as none.
 */
function Words({ transcript }: { transcript: LinkTranscript }) {
  const t = useI18n()
  const excerpt = transcript.excerpt?.trim()
  if (transcript.segments.length === 0) {
    return excerpt ? (
      <p className="line-clamp-4 select-text text-sm">{excerpt}</p>
    ) : (
      <p className="text-muted-foreground text-sm italic">{t(emptyTextOf(transcript))}</p>
    )
  }
  // The index will do as a key, because the rows are a prefix of the list in its own order and
  // hold no state.
  return (
    <ScrollArea className="min-h-0 flex-1">
      <ol className="select-text space-y-3 pr-3">
        {transcript.segments.slice(0, TRANSCRIPT_PREVIEW_SEGMENT_LIMIT).map(({ start, stop, text }, index) => (
          <li key={index} className="text-sm leading-relaxed">
            <p className="text-muted-foreground text-xs tabular-nums">
              {formatSegmentSecond(start)} - {formatSegmentSecond(stop)}
            </p>
            <p className="wrap-anywhere line-clamp-3">{text}</p>
          </li>
        ))}
      </ol>
    </ScrollArea>
  )
}

/** The first words of a transcript, or what there is to say while there are none. */
export function TranscriptPreview(props: TranscriptPreviewProps) {
  const { status, task, transcript, isLoading, language, onOpenTranscript } = props
  const t = useI18n()
  const retranscription = task?.retranscriptionState?.status
  const isUnfinished = transcript?.status === LinkTranscriptionTranscriptStatus.Processing
  // Covers a retranscription whose new text is not finished or does not exist yet. If the
  // transcript has another status than Processing, this is false and the words stay visible while
  // the work goes on.
  const showsNothingYet = retranscription === 'running' && (isUnfinished || !transcript)

  // Has to come before the check for a missing transcript, or a link that is still loading would
  // briefly claim to have none.
  if (isLoading || status === Status.Transcribing || showsNothingYet) return <Working task={task} />
  if (!transcript) {
    // A link that is ready to be transcribed gets a hint about that step instead of the plain
    // notice that there is no transcript.
    const isReady = status === Status.PrepareTranscription
    return (
      <DialogEmptyState
        className="h-full"
        icon={<FileText size={28} strokeWidth={1.5} />}
        title={t(isReady ? TEXTS.progress.prepareTranscriptionDescription : TEXTS.transcription.empty)}
      />
    )
  }

  // With 25 segments the preview is partial, the note says 10 of 25 and the button offers to view
  // all. With exactly 10 nothing is cut off, so the note is left out and the button opens the
  // transcript under its usual label.
  const total = transcript.segments.length
  const isPartial = total > TRANSCRIPT_PREVIEW_SEGMENT_LIMIT
  // The notice appears for any retranscription status, which doubles as the name of its text, so a
  // new status needs a text of the same name. The percentage is added while it is running.
  return (
    <div className="flex h-full min-h-0 flex-col gap-3">
      {retranscription && (
        <p role="status" className="rounded-lg bg-info/10 px-3 py-2 text-info text-sm">
          {t(TEXTS.retranscription[retranscription])}
          {retranscription === 'running' && percentOf(task)}
        </p>
      )}
      <p className="flex justify-between gap-3 text-muted-foreground text-xs">
        <span>
          {t(TEXTS.transcription.language)}: {formatLanguageLabel(language, i18next.language, t)}
        </span>
        <span>{formatDay(transcript.updatedAt, i18next.language)}</span>
      </p>
      <Words transcript={transcript} />
      <div className="flex items-center justify-between gap-3">
        <span className="text-muted-foreground text-xs">
          {isPartial && t(TEXTS.transcription.partialPreview, { shown: TRANSCRIPT_PREVIEW_SEGMENT_LIMIT, total })}
        </span>
        <QmButton
          size="sm"
          variant="outline"
          label={isPartial ? TEXTS.transcription.viewAll : TEXTS.openTranscript}
          onClick={onOpenTranscript}
        />
      </div>
    </div>
  )
}
