import { usePageActive, usePageActiveEffect } from '@renderer/components/layout/page-activity'
import type { Unplayable } from '@renderer/components/player/player-session'
import { useMediaActionsSelector, useMediaFileStatusSelector, useMediaStore } from '@renderer/store/media.store'
import { lazy, Suspense, useState } from 'react'
import { MediaFileMissingState, MediaFileUnplayableState } from '../media-file/media-file-states'
import { useMediaFileRebind } from '../media-file/use-media-file-rebind'

const NotePlayer = lazy(async () => ({ default: (await import('./note-player')).NotePlayer }))

interface HeaderPlayerProps {
  isVideo: boolean
  /** Otherwise it plays off screen, and the voice bar controls it. */
  isDisplayVideo: boolean
}

/** Counts the page's returns from the background while a picture is shown, each of which needs a fresh player. */
function useReloadCount(isPictureShown: boolean): number {
  const isActive = usePageActive()
  const [seen, setSeen] = useState({ isActive, count: 0 })
  if (seen.isActive !== isActive) setSeen({ isActive, count: seen.count + (isActive && isPictureShown ? 1 : 0) })
  return seen.count
}

/** The note page's only player. */
export function HeaderPlayer({ isVideo, isDisplayVideo }: HeaderPlayerProps) {
  const media = useMediaStore((store) => store.media)
  const { id, filePath } = media ?? {}
  const { refreshMediaFileStatus } = useMediaActionsSelector()
  const isFileMissing = useMediaFileStatusSelector(id, filePath)?.exists === false
  const { onRebindFile } = useMediaFileRebind({ media, isFileMissing })
  const isShown = isVideo && isDisplayVideo
  const playerKey = [id, filePath, useReloadCount(isShown)].join(':')
  const [failure, setFailure] = useState<{ playerKey: string; what: Unplayable }>()
  // A file that comes back gets a new player, and so does a return to the note. Each has its own try.
  if (failure && (isFileMissing || failure.playerKey !== playerKey)) setFailure(undefined)

  // Not the cached answer: the file may have gone since it was last seen.
  usePageActiveEffect(() => {
    if (id && filePath) void refreshMediaFileStatus(id, filePath)
  }, [id, filePath])

  if (!media || !filePath) return null
  if (isFileMissing) return isShown ? <MediaFileMissingState onRebindFile={onRebindFile} /> : null

  /** To the player, a file that has gone looks like one that it cannot read. */
  const onUnplayable = async (what: Unplayable) => {
    // An MP4 file may hold nothing but sound, and a picture that is switched off is not missed.
    if (failure?.what === what || (what === 'picture' && !(media.isVideo && isShown))) return
    if ((await refreshMediaFileStatus(media.id, filePath)).exists) setFailure({ playerKey, what })
  }

  const hasPicture = isShown && failure?.what !== 'file'
  return (
    <div className={isShown ? 'flex size-full flex-col' : 'contents'}>
      <div
        inert={!hasPicture}
        className={
          hasPicture ? 'flex min-h-0 flex-1 items-center p-2' : 'fixed top-0 -left-[9999px] h-12 w-80 overflow-hidden'
        }
      >
        <Suspense>
          <NotePlayer key={playerKey} media={media} isVideo={isVideo} onUnplayable={onUnplayable} />
        </Suspense>
      </div>
      {failure && (
        <MediaFileUnplayableState
          what={failure.what}
          className={isShown && !hasPicture ? 'flex-1' : 'border-t'}
          onRebindFile={onRebindFile}
        />
      )}
    </div>
  )
}
