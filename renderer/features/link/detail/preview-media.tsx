/*
 * Provides the things that can fill the media frame of a link: an error panel, a cover picture and
 * a player. The player is loaded on demand, so its code is fetched when something playable is
 * first shown. The cover also serves as the picture above an audio player, which has none of its
 * own.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { useI18n } from '@renderer/components/text/use-i18n'
import { useWindowActionsSelector } from '@renderer/store/windows.store'
import { inferLocalMediaSourceFromPath } from '@renderer/utils/media-url'
import { I18nKey } from '@shared/i18n/keys'
import { SettingTabType } from '@shared/types/enums'
import { Music, TriangleAlert, Video } from 'lucide-react'
import { lazy, Suspense } from 'react'
import { resolveLinkTranscriptionThumbnailUrl, useThumbnail } from '../task/media-file'
import { isUnexplained, type LinkTaskInfo, type ShownError } from '../task/task-info'

const { linkTranscription: TEXTS } = I18nKey

/**
 * React's lazy expects a module with a default export, so the named export is wrapped into one.
 */
const LinkPlayer = lazy(async () => ({ default: (await import('./link-player')).LinkPlayer }))

/**
 * Title, message and suggestion are translation keys, while details is raw text that can be
 * selected. The details start unfolded when isUnexplained finds that the error has no better
 * explanation. The suggestion's button opens the link transcription settings, whichever suggestion
 * it is.
 */
export function ErrorPanel({ title, message, details, suggestion }: ShownError & { title: string }) {
  const t = useI18n()
  const { openSettingModal } = useWindowActionsSelector()
  return (
    <div role="alert" className="flex size-full flex-col items-center justify-center gap-2 p-6 text-center text-sm">
      <TriangleAlert size={24} className="text-destructive" />
      <p className="font-semibold text-base">{t(title)}</p>
      {message && <p className="text-balance text-muted-foreground">{t(message)}</p>}
      {details && (
        <details open={isUnexplained({ message, details })} className="w-full text-muted-foreground text-xs">
          <summary>{t(TEXTS.errorDetails.technicalDetails)}</summary>
          <p className="max-h-24 select-text overflow-y-auto whitespace-pre-wrap break-all pt-1 text-left">{details}</p>
        </details>
      )}
      {suggestion && (
        <div className="mt-1 space-y-2 rounded-lg bg-muted p-3">
          <p>{t(suggestion.messageKey)}</p>
          <QmButton
            size="xs"
            variant="outline"
            label={suggestion.actionLabelKey}
            onClick={() => openSettingModal(SettingTabType.LinkTranscription)}
          />
        </div>
      )}
    </div>
  )
}

/** The picture that the site shows for it, or a sign in its place. */
export function Cover({ info }: { info: LinkTaskInfo }) {
  const { src, onLoad, onError } = useThumbnail(info.thumbnail)
  // Every media type other than 'audio' gets the video sign, including one that is not known yet.
  // The sign shows when the hook gives no src; the image reports its loading and failing back to
  // that hook.
  const Icon = info.mediaType === 'audio' ? Music : Video
  if (src) return <img className="size-full object-cover" {...{ src, onLoad, onError }} alt={info.title} />
  return (
    <div className="grid size-full place-items-center text-muted-foreground">
      <Icon size={40} strokeWidth={1.25} />
    </div>
  )
}

export function PlayableMedia({ info, taskId }: { info: LinkTaskInfo; taskId: string }) {
  const { downloadedFilePath: filePath, duration, thumbnail } = info
  // The key joins task and path, so another link, or the same link with a new file, mounts a fresh
  // player instead of carrying over the state of the last one. The Suspense has no fallback: the
  // place stays empty until the player's code has arrived.
  const player = (
    <Suspense>
      <LinkPlayer
        key={`${taskId} ${filePath}`}
        {...{ taskId, filePath, duration }}
        poster={resolveLinkTranscriptionThumbnailUrl(thumbnail)}
      />
    </Suspense>
  )
  // Asks the file path, as the player itself does, and not info.mediaType, so the frame and the
  // player inside it agree on what the file is.
  if (inferLocalMediaSourceFromPath(filePath).mediaType === 'video')
    return <div className="aspect-video min-h-55 w-full">{player}</div>
  return (
    <div>
      <div className="h-40">
        <Cover info={info} />
      </div>
      {player}
    </div>
  )
}
