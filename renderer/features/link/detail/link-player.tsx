/*
 * Plays a local file in the shared player and links it to the playback controller. The task id
 * serves as the media id throughout: the hotkeys, the playback host and the progress all have to
 * use the same one, or the keys would steer something other than what is shown.
 */
import { QmPlayer } from '@renderer/components/player/qm-player'
import { usePlaybackHost } from '@renderer/components/player/use-playback-host'
import { useVoiceBarHotkeys } from '@renderer/features/notes/player/use-voice-bar'
import { playbackController } from '@renderer/services/playback/playback-controller'
import { buildQmPlayerOptions } from '@renderer/services/playback/player-options'
import { usePlayingProgressByMediaIdSelector } from '@renderer/store/play.store'
import { inferLocalMediaSourceFromPath, toPlayableLocalMediaUrl } from '@renderer/utils/media-url'

interface LinkPlayerProps {
  taskId: string
  filePath: string
  /** Seconds; 0 while the length is not known. */
  duration: number
  poster?: string | undefined
}

const BY_USER = { origin: 'user' } as const

/** Plays what a link was downloaded to. While it is shown, the playback keys are its own. */
export function LinkPlayer({ taskId, filePath, duration, poster }: LinkPlayerProps) {
  const { mediaType, mimeType } = inferLocalMediaSourceFromPath(filePath)
  // The handlers start the controller's work without waiting for it. A skip also passes the
  // duration, which may be 0, and is marked as coming from the user.
  useVoiceBarHotkeys({
    onTogglePause: () => void playbackController.toggle(taskId),
    onSkip: (seconds) => void playbackController.fastForward(taskId, seconds, duration, BY_USER),
    onChangeVolume: (volume) => void playbackController.setVolume(volume),
  })
  // The file path decides between video and audio, and that one answer sets the source type, the
  // player options and the size: a video fills its frame, while audio takes the width alone.
  return (
    <QmPlayer
      {...usePlaybackHost(taskId)}
      source={{ type: mediaType, sources: [{ src: toPlayableLocalMediaUrl(filePath), type: mimeType }], poster }}
      options={buildQmPlayerOptions(mediaType)}
      progress={usePlayingProgressByMediaIdSelector(taskId)}
      tone="overlay"
      className={mediaType === 'video' ? 'qm-player-fill' : 'w-full'}
    />
  )
}
