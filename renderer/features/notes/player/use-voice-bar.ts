/*
 * Connects the voice bar to the current media, its file status and the playback controller.
 * `useVoiceBar` returns the state and the actions, and `useVoiceBarHotkeys` takes three of those
 * actions and binds them to keys, so a key and a click take the same path. Actions that need a
 * media do nothing while there is none.
 */
import { usePageActive } from '@renderer/components/layout/page-activity'
import { isDialogOpen } from '@renderer/components/notification/drag-lock'
import { OBS_LOGGER } from '@renderer/services/log'
import { shouldHandlePlaybackPageHotkey } from '@renderer/services/playback/page-hotkeys'
import { playbackController } from '@renderer/services/playback/playback-controller'
import { useMediaActionsSelector, useMediaFileStatusSelector, useMediaStore } from '@renderer/store/media.store'
import { usePlayStore } from '@renderer/store/play.store'
import { showInFolder } from '@renderer/utils/show-in-folder'
import { useEffect } from 'react'
import { useHotkeys } from 'react-hotkeys-hook'
import { useMediaFileRebind } from '../media-file/use-media-file-rebind'

const SEEK_STEP_SECONDS = 5
export const VOLUME_STEP = 0.05

/**
 * Goes with seeks and skips, to mark them as the user's own.
 */
const BY_USER = { origin: 'user' } as const

export function useVoiceBar() {
  const media = useMediaStore((store) => store.media)
  const { id, filePath } = media ?? {}
  const { checkMediaFileStatus } = useMediaActionsSelector()
  const isFileNoExist = useMediaFileStatusSelector(id, filePath)?.exists === false
  const { onRebindFile } = useMediaFileRebind({ media, isFileMissing: isFileNoExist })

  // Runs when the media or its path changes, not on a return to the page. The answer arrives
  // through the status selector above, as a new render.
  useEffect(() => {
    if (id && filePath) void checkMediaFileStatus(id, filePath)
  }, [id, filePath, checkMediaFileStatus])

  // Used directly while a slider is being dragged. `onChangeProgress` does the same seek at the
  // end and adds one log entry, which keeps a drag from filling the log.
  function onSeek(seconds: number) {
    if (id) playbackController.seek(id, seconds, BY_USER)
  }

  return {
    media,
    isFileNoExist,
    onRebindFile,
    onSeek,
    onTogglePause() {
      if (id) void playbackController.toggle(id)
    },
    onChangeProgress(seconds: number) {
      OBS_LOGGER.debug({ event: 'media.playback.progress_changed', message: 'Playback progress changed' })
      onSeek(seconds)
    },
    // Negative seconds go back. The length goes along because the controller has to know where the
    // media ends.
    onSkip(seconds: number) {
      if (id) playbackController.fastForward(id, seconds, media?.fileDuration, BY_USER)
    },
    onChangeVolume: (volume: number) => void playbackController.setVolume(volume),
    // With the file known to be missing, there is nothing to show in the folder, and the click
    // does nothing.
    async onShowFile() {
      if (filePath && !isFileNoExist) await showInFolder(filePath, true)
    },
  }
}

type PlaybackCommands = Pick<ReturnType<typeof useVoiceBar>, 'onTogglePause' | 'onSkip' | 'onChangeVolume'>

export function useVoiceBarHotkeys({ onTogglePause, onSkip, onChangeVolume }: PlaybackCommands): void {
  const options = {
    enabled: usePageActive(),
    preventDefault: true,
    // A true result drops the key press. `defaultPrevented` covers the space that a slider has
    // already handled, which would otherwise toggle twice and leave the playback as it was.
    ignoreEventWhen: (event: KeyboardEvent) =>
      event.defaultPrevented ||
      !shouldHandlePlaybackPageHotkey(event.target) ||
      // After a click beside a dialog, no element has the keys.
      isDialogOpen(),
  }
  // Rounded, or ten steps down from a half would leave a trace of sound.
  const stepVolume = (step: number) =>
    onChangeVolume(Math.round((usePlayStore.getState().playingVolume + step) * 100) / 100)

  useHotkeys('space', onTogglePause, options)
  useHotkeys('right', () => onSkip(SEEK_STEP_SECONDS), options)
  useHotkeys('left', () => onSkip(-SEEK_STEP_SECONDS), options)
  // The step starts from the store's volume at the time of the press, not from the last render, so
  // quick repeats add up.
  useHotkeys('up', () => stepVolume(VOLUME_STEP), options)
  useHotkeys('down', () => stepVolume(-VOLUME_STEP), options)
}
