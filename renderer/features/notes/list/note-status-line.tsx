/*
 * Draws the status line of a note: the model and state of its run on the left, and on the right
 * the icons for language, audio preparation, speakers and translation. Each part combines what is
 * stored on the note or its run with live state from stores and hooks, and work that is going on
 * takes precedence over the stored result. Stages and progress are looked up by run id, language
 * detection and translation jobs by note id. An indicator on the right with nothing to tell
 * renders nothing.
 */
import { useI18n } from '@renderer/components/text/use-i18n'
import { resolveTranscribeModelLabel } from '@renderer/features/downloads/recommendation/model-label'
import { useNoteSpeakerDiarizationStatus } from '@renderer/features/tasks/use-note-speaker-diarization'
import { useLanguageDetectingSelector } from '@renderer/store/media.store'
import { useTaskProgressSelector, useTaskStageSelector, useTaskStore } from '@renderer/store/tasks.store'
import { useTranslationJobByMediaSelector } from '@renderer/store/translation.store'
import { cn } from '@renderer/utils/cn'
import { I18nKey } from '@shared/i18n/keys'
import { TranscriptionStage } from '@shared/types/enums'
import type { LightMedia, ListedRun } from '@shared/types/records'
import { isSherpaOnnxTranscribeParamsV2, isTranscribeParamsV2, type TranscribeParams } from '@shared/types/whisper'
import {
  AudioWaveform,
  Box,
  CircleAlert,
  CircleStop,
  Ear,
  Languages,
  type LucideIcon,
  ScanText,
  Scissors,
  Users,
} from 'lucide-react'
import { isLanguageMismatch, useLanguageLabel } from '../language/use-language-label'
import { hasTranscription, resolvePersistedTranslationIndicator, resolveRunStatus } from './note-status'
import { StatusIconWithTooltip, StatusTooltip, TONES } from './status-icon'

const { status } = I18nKey.transcription
const { vadMode } = I18nKey.params
/**
 * Spread into the icon of work that is going on. Without `as const` the tone would widen to string
 * and no longer fit the keys of `TONES`.
 */
const UNDER_WAY = { tone: 'accent', shimmer: true } as const

/** These two ends must be seen without hovering, and without telling colours apart. */
const ICON_OF_STATUS: Record<string, LucideIcon> = { [status.error]: CircleAlert, [status.stopped]: CircleStop }

/**
 * A note without parameters gets the neutral icon. The engine is compared on V2 parameters alone;
 * any other shape falls to `Ear`, the same icon as a V2 run with whisper.
 */
function resolveEngineIcon(params?: TranscribeParams) {
  if (!params) return ScanText
  return isTranscribeParamsV2(params) && params.engine !== 'whisper' ? Box : Ear
}

function TranscriptionModelLabel({ item }: { item: LightMedia }) {
  const t = useI18n()
  const runId = item.currentRunHistoryId
  const params = item.currentRunHistory?.params
  const progress = useTaskProgressSelector(runId)
  // The selector reduces the queue to a boolean, so changes to other waiting tasks do not redraw
  // this label.
  const isWaiting = useTaskStore((store) => store.waitingTasks.some(({ id }) => id === runId))
  // An undefined run id cannot serve as an index, so a note without a run looks up key 0.
  const waitsFor = useTaskStore((store) => store.heldUpTasks[runId ?? 0])
  const look = resolveRunStatus(item, { progress, isWaiting, waitsFor })
  // The tooltip key doubles as the lookup for the icon: a failed or stopped run replaces the
  // engine's icon, and every other state keeps it.
  return (
    <span className={cn('flex min-w-0 items-center gap-1', TONES[look.tone])}>
      <StatusIconWithTooltip {...look} icon={ICON_OF_STATUS[look.tooltip] ?? resolveEngineIcon(params)} />
      <span className="max-w-35 truncate">
        {resolveTranscribeModelLabel(params?.model, t) ??
          t(hasTranscription(item) ? status.completed : vadMode.noTranscription)}
      </span>
    </span>
  )
}

function DetectedLanguage({ code, runLanguage }: { code: string; runLanguage?: string }) {
  const t = useI18n()
  const labelOf = useLanguageLabel()
  // Either falsy or the finished warning text, so the one value picks both the tooltip and the
  // colour. A run without a language has nothing to compare and counts as no mismatch.
  const mismatch =
    runLanguage &&
    isLanguageMismatch(runLanguage, code) &&
    t(I18nKey.common.languageMismatchTooltip, { detected: labelOf(code), current: labelOf(runLanguage) })
  return (
    <StatusTooltip tooltip={mismatch || I18nKey.common.detectedLanguage}>
      <span className={cn('max-w-20 truncate pr-0.5', mismatch && TONES.warning)}>{labelOf(code)}</span>
    </StatusTooltip>
  )
}

function LanguageDetectStatus({ item }: { item: LightMedia }) {
  // Detection under way hides the stored code, which may be about to change.
  if (useLanguageDetectingSelector(item.id)) {
    return <StatusIconWithTooltip shimmer icon={Languages} tone="muted" tooltip={I18nKey.common.detectingLanguage} />
  }
  const code = item.detectedLanguage
  return code && <DetectedLanguage code={code} runLanguage={item.currentRunHistory?.params.language} />
}

function VocalSeparationStatus({ run }: { run: ListedRun }) {
  const look = { icon: AudioWaveform, tooltip: vadMode.vocalSeparation }
  const stage = useTaskStageSelector(run.id)
  // The live stage decides the shimmer. Outside that stage the icon depends on the run's
  // parameters alone, not on whether the separation has finished.
  if (stage === TranscriptionStage.VocalSeparating) return <StatusIconWithTooltip {...look} {...UNDER_WAY} />
  return run.params.vocalSeparation && <StatusIconWithTooltip {...look} tone="applied" />
}

function VadStatus({ run: { id, params } }: { run: ListedRun }) {
  const t = useI18n()
  const stage = useTaskStageSelector(id)
  // This return has to stay below the hooks, which must run in the same order on every render.
  if (!isSherpaOnnxTranscribeParamsV2(params) || params.advances?.vadMode !== 'silero') return null
  if (stage === TranscriptionStage.VadAnalyzing) {
    return <StatusIconWithTooltip icon={Scissors} tooltip={vadMode.vadAnalyzing} {...UNDER_WAY} />
  }
  return (
    <StatusIconWithTooltip icon={Scissors} tone="applied" tooltip={`${t(vadMode.vadMode)}: ${t(vadMode.silero)}`} />
  )
}

function SpeakerDiarizationStatus({ run }: { run: ListedRun }) {
  const t = useI18n()
  const texts = I18nKey.settings.transcription
  const { isRunning, isCompleted, progress } = useNoteSpeakerDiarizationStatus(run.id)
  const title = t(texts.speakerDiarization)
  if (isRunning) return <StatusIconWithTooltip icon={Users} tooltip={title} progress={progress} {...UNDER_WAY} />
  const count = run.speakerCount
  // A null count hides the icon unless the live status reports completion. A count of 3 adds the
  // number to the title, while 0 or null leaves the title bare.
  if (!isCompleted && count === null) return null
  const tooltip = count ? `${title} (${count} ${t(texts.speakerDiarizationSpeakers)})` : title
  return <StatusIconWithTooltip icon={Users} tone="applied" tooltip={tooltip} />
}

function TranslationStatus({ mediaId, run }: { mediaId: number; run: ListedRun }) {
  const t = useI18n()
  const job = useTranslationJobByMediaSelector(mediaId)
  const stored = resolvePersistedTranslationIndicator(run)
  const { status, messages } = I18nKey.translation
  if (job?.status === 'running') {
    return (
      <StatusIconWithTooltip icon={Languages} tooltip={status.translating} progress={job.progress} {...UNDER_WAY} />
    )
  }
  // Once acknowledged, a failed job no longer counts, and the stored translation decides what is
  // shown.
  if (job?.status === 'failed' && !job.acknowledged) {
    return <StatusIconWithTooltip icon={Languages} tone="error" tooltip={job.errorMessage || status.error} />
  }
  if (!stored) return null
  if (stored.kind === 'stale') return <StatusIconWithTooltip icon={Languages} tone="warning" tooltip={status.stale} />
  // What remains is a partial translation: one stored at 40 percent arrives here as kind `partial`
  // with progress 40, and the whole object fills the placeholders of the text.
  return <StatusIconWithTooltip icon={Languages} tone="muted" tooltip={t(messages.resumePartialHint, stored)} />
}

/** Each indicator follows the live values of its own run, so a tick of progress redraws one icon and no row. */
export function NoteStatusLine({ item }: { item: LightMedia }) {
  // Without a run, the model label and the language are all that can be shown.
  const run = item.currentRunHistory
  return (
    <span className="flex w-full items-center justify-between gap-2">
      <TranscriptionModelLabel item={item} />
      <span className="flex shrink-0 items-center gap-0.5">
        <LanguageDetectStatus item={item} />
        {run && (
          <>
            <VocalSeparationStatus run={run} />
            <VadStatus run={run} />
            <SpeakerDiarizationStatus run={run} />
            <TranslationStatus mediaId={item.id} run={run} />
          </>
        )}
      </span>
    </span>
  )
}
