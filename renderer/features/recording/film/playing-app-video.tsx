/*
 * Shows a saved film under its name, in a player that fills the rest of the space. The URL alone
 * decides whether anything is drawn; the media record adds the title and, through its file path,
 * the MIME type.
 */
import { QmPlayer } from '@renderer/components/player/qm-player'
import { useI18n } from '@renderer/components/text/use-i18n'
import { buildQmPlayerOptions } from '@renderer/services/playback/player-options'
import type { SavedRecording } from '@renderer/store/recording/recording-fields'
import { I18nKey } from '@shared/i18n/keys'
import { SessionStatusIndicator } from '../session-status'
import { inferVideoMimeType } from './video-mime-type'

/**
 * Made once, outside the component, so each render hands the player the same object. The controls
 * come after the spread and so replace any list that it brings.
 */
const PLAYER_OPTIONS = {
  ...buildQmPlayerOptions('video'),
  controls: ['play-large', 'play', 'progress', 'current-time', 'duration', 'mute', 'volume', 'fullscreen'],
}

/** The film that has just been saved. */
export function PlayingAppVideo({ media, recordedUrl }: SavedRecording) {
  const t = useI18n()
  // Stays below the hook, which has to run on every render.
  if (!recordedUrl) return null
  return (
    <div className="flex min-h-0 flex-1 flex-col gap-3">
      <div className="flex min-w-0 items-center gap-2.5">
        <SessionStatusIndicator status="finished" label={t(I18nKey.recording.status.completed)} showDuration={false} />
        <h3 className="truncate font-medium">{media?.name || t(I18nKey.recordingApp.recordingCompleted)}</h3>
      </div>
      <div className="relative min-h-0 flex-1 overflow-hidden rounded-xl bg-black">
        <QmPlayer
          source={{ type: 'video', sources: [{ src: recordedUrl, type: inferVideoMimeType(media?.filePath) }] }}
          options={PLAYER_OPTIONS}
          tone="overlay"
          className="qm-player-fill"
        />
      </div>
    </div>
  )
}
