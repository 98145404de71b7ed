import { usePageActive, usePageActiveEffect } from '@renderer/components/layout/page-activity'
import { useMediaActionsSelector, useMediaFileStatusSelector, useMediaStore } from '@renderer/store/media.store'
import { lazy, Suspense, useState } from 'react'
import { MediaFileMissingState } from '../media-file/media-file-missing-state'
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
  const reloadCount = useReloadCount(isShown)

  // Not the cached answer: the file may have gone since it was last seen.
  usePageActiveEffect(() => {
    if (id && filePath) void refreshMediaFileStatus(id, filePath)
  }, [id, filePath])

  if (!media || !filePath) return null
  if (isFileMissing) return isShown ? <MediaFileMissingState onRebindFile={onRebindFile} /> : null
  return (
    <div
      inert={!isShown}
      className={isShown ? 'flex size-full items-center p-2' : 'fixed top-0 -left-[9999px] h-12 w-80 overflow-hidden'}
    >
      <Suspense>
        <NotePlayer key={[id, filePath, reloadCount].join(':')} media={media} isVideo={isVideo} />
      </Suspense>
    </div>
  )
}
