/*
 * Turns a media record into the props of the shared player. The record becomes a source with its
 * address and caption tracks, the play store supplies the progress, and the translation switch
 * decides which caption track shows. The playback host props are tied to the media id, and what
 * cannot be played is reported up through `onUnplayable`.
 */
import { QmPlayer, type QmPlayerProps } from '@renderer/components/player/qm-player'
import { usePlaybackHost } from '@renderer/components/player/use-playback-host'
import { useI18n } from '@renderer/components/text/use-i18n'
import { buildQmPlayerOptions } from '@renderer/services/playback/player-options'
import { usePlayingProgressByMediaIdSelector } from '@renderer/store/play.store'
import { I18nKey } from '@shared/i18n/keys'
import type { Media } from '@shared/types/records'
import { useMemo } from 'react'
import { useTranslationDisplay } from '../transcript/use-transcription'
import { buildPlayerSource, chooseCaptionLanguage } from './player-source'

interface NotePlayerProps extends Pick<QmPlayerProps, 'onUnplayable'> {
  media: Media
  isVideo: boolean
}

export function NotePlayer({ media, isVideo, onUnplayable }: NotePlayerProps) {
  const bilingualLabel = useI18n()(I18nKey.transcription.caption.bilingual)
  // A render for a new playing position keeps the same source object. Only another media record,
  // `isVideo` value or label builds a new one, and with it new caption addresses where the run has
  // changed.
  const source = useMemo(() => buildPlayerSource(media, isVideo, bilingualLabel), [media, isVideo, bilingualLabel])
  return (
    <QmPlayer
      {...usePlaybackHost(media.id)}
      source={source}
      options={buildQmPlayerOptions(source.type)}
      progress={usePlayingProgressByMediaIdSelector(media.id)}
      captionLanguage={chooseCaptionLanguage(media, useTranslationDisplay())}
      tone="overlay"
      className="qm-player-fill"
      onUnplayable={onUnplayable}
    />
  )
}
