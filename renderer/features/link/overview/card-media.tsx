/*
 * Draws the two parts of a card that show its media and its progress. The picture is chosen from
 * the merged info, so a stored task may have one too, while progress comes from the active task
 * alone and vanishes when there is none or it waits in the queue.
 */
import { LoadingSpinner } from '@renderer/components/display/loading-spinner'
import { Progress } from '@renderer/components/display/progress'
import { ShimmerBar } from '@renderer/components/display/shimmer-bar'
import { useI18n } from '@renderer/components/text/use-i18n'
import { cn } from '@renderer/utils/cn'
import { I18nKey } from '@shared/i18n/keys'
import type { LinkTranscriptionTask } from '@shared/link/task'
import { LinkTranscriptionTaskStatus as Status } from '@shared/types/record-status'
import { Music, Video } from 'lucide-react'
import { downloadPercentageOf, formatProgressValue, getDownloadProgressLabelKey } from '../task/formats'
import { useThumbnail } from '../task/media-file'
import type { TaskCardData } from './shown-tasks'

export function Thumbnail({ card }: { card: TaskCardData }) {
  const { thumbnail, mediaType, status } = card.info
  const { src, isLoaded, onLoad, onError } = useThumbnail(thumbnail)
  const Icon = mediaType === 'audio' ? Music : Video
  // The bar shimmers only during recognition; in any other status a missing picture leaves the
  // plain icon.
  const isAwaited = status === Status.Recognizing && !isLoaded
  // The image is mounted as soon as there is a source, since it must be in the page to load, yet
  // it stays transparent until `isLoaded`; the icon fills the place meanwhile.
  return (
    <ShimmerBar animate={isAwaited} className="h-14 w-24 shrink-0 rounded-md bg-muted text-muted-foreground">
      {!isLoaded && <Icon size={20} strokeWidth={1.5} />}
      {src && (
        <img
          alt=""
          {...{ src, onLoad, onError }}
          className={cn(
            'absolute inset-0 size-full object-cover transition-opacity duration-200',
            isLoaded ? 'opacity-100' : 'opacity-0',
          )}
        />
      )}
    </ShimmerBar>
  )
}

/** Only what is under way has a progress. */
function progressOf(task: LinkTranscriptionTask | null): [label: string, percentage: number | null] | undefined {
  if (!task || task.queueState) return undefined
  if (task.status === Status.Downloading) {
    return [
      getDownloadProgressLabelKey(task.downloadProgress?.progressType),
      downloadPercentageOf(task.downloadProgress),
    ]
  }
  // A task can be transcribed again under a status other than `Transcribing`, so a running
  // retranscription is asked for as well and shows the same label and percentage.
  if (task.status !== Status.Transcribing && task.retranscriptionState?.status !== 'running') return undefined
  return [I18nKey.linkTranscription.status.transcribing, formatProgressValue(task.transcriptionProgress?.percentage)]
}

export function CardProgress({ task }: { task: LinkTranscriptionTask | null }) {
  const t = useI18n()
  const progress = progressOf(task)
  if (!progress) return null
  // Null means under way with no known percentage and gives a spinner; 0 is a known value and
  // gives `0%` with an empty bar.
  const [label, percentage] = progress
  return (
    <div className="w-44 shrink-0 space-y-1.5 text-muted-foreground text-xs">
      <p className="flex items-center justify-between gap-2">
        <span className="truncate">{t(label)}</span>
        {percentage === null ? <LoadingSpinner size={12} /> : <span className="tabular-nums">{percentage}%</span>}
      </p>
      {percentage !== null && <Progress value={percentage} aria-label={t(label)} />}
    </div>
  )
}
