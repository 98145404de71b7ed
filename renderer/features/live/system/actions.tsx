/*
 * Draws the row of buttons for the session that listens to the whole system. The parent hands in
 * start and stop, while pause and resume leave from here as IPC commands for the 'global' scope.
 * Which buttons appear, and which of their two meanings a button has, is worked out on each render
 * from the shared store, so nothing is remembered locally. The ways to the saved file and to the
 * new note show only when runningInfo holds a path or a media record.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { ipcAction } from '@renderer/ipc/action'
import { OBS_LOGGER } from '@renderer/services/log'
import { useAnimationActionsSelector } from '@renderer/store/animation.store'
import { useGlobalRealtimeActions, useGlobalRealtimeData } from '@renderer/store/live/global.store'
import { useMediaActionsSelector } from '@renderer/store/media.store'
import { useWindowActionsSelector } from '@renderer/store/windows.store'
import { openExportedNote } from '@renderer/utils/open-exported-note'
import { showInFolder } from '@renderer/utils/show-in-folder'
import { I18nKey } from '@shared/i18n/keys'
import { AudioFileType, RunningStatus } from '@shared/types/enums'
import { navigate } from 'wouter/use-browser-location'

interface GlobalRealtimeActionsProps {
  onStart(): Promise<void>
  onStop(): Promise<void>
}

/** Starts, pauses and stops, and leads to what came of the last session. */
export function GlobalRealtimeActions({ onStart, onStop }: GlobalRealtimeActionsProps) {
  const { isWindowOpened, sessionStatus, runningInfo } = useGlobalRealtimeData()
  const { resetRuntimeState } = useGlobalRealtimeActions()
  const { setGlobalModal } = useWindowActionsSelector()
  const animationActions = useAnimationActionsSelector()
  const mediaActions = useMediaActionsSelector()
  const { isStarting, isStopping, saveFilePath, newMedia } = runningInfo
  const isPaused = sessionStatus === RunningStatus.Paused
  // Paused counts as well as Running, since the same button has to offer resume. With the window
  // open and the status Running it offers pause, with Paused it offers resume. Once isStopping is
  // true it disappears, whatever the status still says.
  const canPause = isWindowOpened && !isStopping && (isPaused || sessionStatus === RunningStatus.Running)

  // The id comes in as an argument, so the reset below cannot take it away before the note is
  // opened.
  async function viewDetails(mediaId: number) {
    const message = 'Navigating to realtime result details'
    OBS_LOGGER.info({ event: 'global_realtime.view_detail', message, context: { mediaId } })
    // The modal is closed and its state reset before the wait, so the dialog does not stay over
    // the note while that opens.
    setGlobalModal(false)
    resetRuntimeState()
    await openExportedNote({ mediaId, filteredType: AudioFileType.RealTime, mediaActions, animationActions, navigate })
  }

  return (
    <div className="flex flex-wrap items-center gap-2">
      {saveFilePath && (
        <QmButton
          size="md"
          variant="ghost"
          label={I18nKey.common.viewTheFile}
          onClick={() => showInFolder(saveFilePath, true)}
        />
      )}
      {newMedia && (
        <QmButton
          size="md"
          variant="outline"
          label={I18nKey.common.viewDetails}
          onClick={() => viewDetails(newMedia.id)}
        />
      )}
      <div className="ml-auto flex gap-2">
        {canPause && (
          <QmButton
            size="md"
            variant="outline"
            label={isPaused ? I18nKey.common.resume : I18nKey.common.pause}
            ignoresDoubleClick
            onClick={() =>
              ipcAction.realtimeSessionControl.dispatchCommand({
                scope: 'global',
                command: isPaused ? 'resume' : 'pause',
              })
            }
          />
        )}
        <QmButton
          size="md"
          variant={isWindowOpened ? 'careful' : 'default'}
          label={isWindowOpened ? I18nKey.common.stop : I18nKey.common.start}
          loading={isStarting || isStopping}
          data-testid="home-global-realtime-toggle"
          onClick={isWindowOpened ? onStop : onStart}
        />
      </div>
    </div>
  )
}
