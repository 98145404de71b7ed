/*
 * Takes media files that are dropped on the home page or chosen by a click, and hands their paths
 * on to be transcribed. A drop passes the model check, then a notice of the files left out, then
 * the lookup of paths, before the fitting dialog opens. A click goes to the file chooser instead,
 * which makes its own model check. The look of the zone follows the drag state that Dropzone
 * passes to its child.
 */
import { Badge } from '@renderer/components/display/badge'
import { type DropState, Dropzone, dragTitle, pathsOfFiles } from '@renderer/components/input/dropzone'
import { i18nT, useI18n } from '@renderer/components/text/use-i18n'
import { CONFIG } from '@renderer/config/config'
import { ANALYTICS_EVENT, trackAnalyticsEvent } from '@renderer/services/analytics'
import { checkHaveDownloadedModel } from '@renderer/services/use-check-model'
import { cn } from '@renderer/utils/cn'
import { sendWarning } from '@renderer/utils/notification'
import { showFailure } from '@renderer/utils/show-failure'
import { I18nKey } from '@shared/i18n/keys'
import { ArrowDownToLine, AudioLines, Ban } from 'lucide-react'
import { useMemo } from 'react'
import type { FileRejection } from 'react-dropzone'
import { chooseFilesForTranscription, openFilesForTranscription } from './open-files'

/**
 * Applies to audio and video separately, so at most eight extensions are shown, audio first.
 */
const SHOWN_OF_EACH_KIND = 4
const NAMED_AT_MOST = 3
const ICONS = { idle: AudioLines, accept: ArrowDownToLine, reject: Ban }

/**
 * The accept map needs extensions with a leading dot, as in .mp3, while the configuration has them
 * without. The shown ones stay without it.
 */
function supportedKinds() {
  const { audio, video } = CONFIG.supportMediaFile
  const withDot = (extension: string) => `.${extension}`
  return {
    accept: { 'video/*': video.map(withDot), 'audio/*': audio.map(withDot) },
    shownExtensions: [audio, video].flatMap((extensions) => extensions.slice(0, SHOWN_OF_EACH_KIND)),
  }
}

/** While a file is dragged the browser tells only its type, so the zone's look alone cannot warn of every one. */
function warnOfLeftOut(rejected: FileRejection[]): void {
  // Five rejected files a to e give the names a, b, c and then +2. With exactly three, there is no
  // such remainder.
  const names = rejected.slice(0, NAMED_AT_MOST).map(({ file }) => file.name)
  if (rejected.length > NAMED_AT_MOST) names.push(`+${rejected.length - NAMED_AT_MOST}`)
  sendWarning(names.join(', '), { title: i18nT(I18nKey.home.notMediaFiles) })
}

async function transcribeFiles(accepted: File[], rejected: FileRejection[]): Promise<void> {
  // Comes before the notice, so that a user without a model deals with that first and is not also
  // told about unsuitable files.
  if (!(await checkHaveDownloadedModel())) return
  if (rejected.length > 0) warnOfLeftOut(rejected)
  const paths = await pathsOfFiles(accepted)
  // A drop of nothing but unsuitable files ends here, after its notice, and is not counted in the
  // analytics.
  if (paths.length === 0) return
  trackAnalyticsEvent(ANALYTICS_EVENT.HOME_DROPZONE_FILES_DROPPED, { file_count: paths.length })
  await openFilesForTranscription(paths)
}

function Invitation({ state, extensions }: { state: DropState; extensions: string[] }) {
  const t = useI18n()
  const { isDragActive, isDragReject } = state
  // Rejection is tested first, because a drag that is rejected is also active and would otherwise
  // look accepted.
  const look = isDragReject ? 'reject' : isDragActive ? 'accept' : 'idle'
  const Icon = ICONS[look]
  return (
    <div data-look={look} className="flex flex-col items-center p-6">
      <span
        className={cn(
          'grid size-16 place-items-center rounded-full transition motion-reduce:transition-none',
          isDragReject ? 'bg-destructive/10 text-destructive' : 'bg-primary/10 text-primary',
          isDragActive && 'scale-110',
        )}
      >
        <Icon size={28} />
      </span>
      <p className={cn('mt-5 text-balance font-medium text-base', isDragReject && 'text-destructive')}>
        {t(dragTitle(state))}
      </p>
      <p className="mt-1 min-h-5 text-muted-foreground">
        {isDragReject && t(I18nKey.home.supportedFormats, { formats: extensions.join(', ') })}
        {!isDragActive && t(I18nKey.home.browseHint)}
      </p>
      <div className="mt-5 flex flex-wrap justify-center gap-1.5">
        {[...extensions, t(I18nKey.home.moreFormats)].map((label) => (
          <Badge key={label} variant="outline" className="bg-background px-2 font-normal text-muted-foreground">
            {label}
          </Badge>
        ))}
      </div>
    </div>
  )
}

/** While files are dragged over the page it covers all of that, since it may lie below what the window shows. */
export function HomeDropzone({ coversPage }: { coversPage: boolean }) {
  // Computed once for each mount, so the zone keeps the same accept object when a drag makes the
  // page render again.
  const { accept, shownExtensions } = useMemo(supportedKinds, [])
  return (
    <div className="flex min-h-56 flex-1">
      <div className={cn('flex flex-1', coversPage && 'absolute inset-0 z-10 bg-background p-4')}>
        <Dropzone
          multiple
          accept={accept}
          size="lg"
          showFileList={false}
          data-testid="home-dropzone"
          className="p-0 has-data-[look=idle]:border-input hover:has-data-[look=idle]:border-primary/50 has-data-[look=accept]:border-primary has-data-[look=accept]:bg-primary/5"
          onDrop={(accepted, rejected) => transcribeFiles(accepted, rejected).catch(showFailure)}
          onBrowse={() => chooseFilesForTranscription({ multiple: true }).catch(showFailure)}
        >
          {(state) => <Invitation state={state} extensions={shownExtensions} />}
        </Dropzone>
      </div>
    </div>
  )
}
