/*
 * Confirms that a recording was saved: a finished status, the name of the media and, if there is a
 * URL to play, an audio player. It reads everything from the saved result that it is given.
 */
import { QmPlayer } from '@renderer/components/player/qm-player'
import { useI18n } from '@renderer/components/text/use-i18n'
import { buildQmPlayerOptions } from '@renderer/services/playback/player-options'
import type { SavedRecording } from '@renderer/store/recording/recording-fields'
import { inferLocalMediaSourceFromPath } from '@renderer/utils/media-url'
import { I18nKey } from '@shared/i18n/keys'
import { SessionStatusIndicator } from '../session-status'

/**
 * The spread comes first so that this shorter list of controls replaces the one in the shared
 * audio options.
 */
const PLAYER_OPTIONS = {
  ...buildQmPlayerOptions('audio'),
  controls: ['play', 'progress', 'current-time', 'mute', 'volume'],
}

/** The recording that has just been saved. */
export function PlayingWave({ media, recordedUrl }: SavedRecording) {
  const t = useI18n()
  // With no media row there is nothing to name, so nothing is drawn.
  if (!media) return null
  // The type comes from the file's path, while the player loads `recordedUrl`.
  const { mimeType } = inferLocalMediaSourceFromPath(media.filePath, { fallbackMediaType: 'audio' })
  return (
    <div className="m-auto flex w-full max-w-md flex-col items-center gap-2 py-8 text-center">
      <SessionStatusIndicator status="finished" label={t(I18nKey.recording.status.completed)} showDuration={false} />
      <h3 className="wrap-anywhere mt-3 font-semibold text-lg">{media.name}</h3>
      <p className="text-muted-foreground">{t(I18nKey.recording.messages.recordingSaved)}</p>
      {recordedUrl && (
        <QmPlayer
          source={{ type: 'audio', sources: [{ src: recordedUrl, type: mimeType }] }}
          options={PLAYER_OPTIONS}
          className="mt-4 w-full"
        />
      )}
    </div>
  )
}
