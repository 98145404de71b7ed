import type { PlayerSource, PlayerTrack } from '@renderer/components/player/media-element'
import { inferLocalMediaSourceFromPath, localServer, toCustomProtocolMediaUrl } from '@renderer/utils/media-url'
import { displayedSegments, type Media } from '@shared/types/records'

/** The player picks a track by its language tag. These two only tell the tracks apart. */
const TRACK_TAG = { transcript: 'en', bilingual: 'auto' }

const NO_TRACKS: PlayerTrack[] = []

export const appendCaptionVersion = (url: string, version: string) =>
  `${url}${url.includes('?') ? '&' : '?'}v=${encodeURIComponent(version)}`

/** Every change of the run gives new addresses, which makes the player fetch its captions again. */
function buildCaptionTracks({ isVideo, currentRunHistory: run }: Media, bilingualLabel: string): PlayerTrack[] {
  const segmentCount = run ? displayedSegments(run).length : 0
  if (!isVideo || !run || segmentCount === 0) return NO_TRACKS
  const version = [run.id, run.updatedAt, segmentCount, run.translation?.length ?? 0].join(':')
  const transcript = appendCaptionVersion(localServer.getCaptionsUrl(run.id), version)
  const bilingual = appendCaptionVersion(localServer.getCaptionsBilingualismUrl(run.id), version)
  return [
    { kind: 'captions', label: 'Original', srcLang: TRACK_TAG.transcript, src: transcript, default: true },
    { kind: 'captions', label: bilingualLabel, srcLang: TRACK_TAG.bilingual, src: bilingual, default: false },
  ]
}

export function buildPlayerSource(media: Media, isVideo: boolean, bilingualLabel: string): PlayerSource {
  const fallbackMediaType = isVideo ? 'video' : 'audio'
  const byName = inferLocalMediaSourceFromPath(media.filePath, { fallbackMediaType })
  // By its name a WebM file is sound, but the note knows whether it has a picture.
  const isWebmFilm = media.isVideo && byName.mimeType === 'audio/webm'
  const { mediaType, mimeType } = isWebmFilm ? ({ mediaType: 'video', mimeType: 'video/webm' } as const) : byName
  return {
    type: mediaType,
    sources: [{ src: toCustomProtocolMediaUrl(media.filePath), type: mimeType }],
    tracks: buildCaptionTracks(media, bilingualLabel),
  }
}

export function chooseCaptionLanguage({ currentRunHistory: run }: Media, translationDisplay: boolean): string {
  return translationDisplay && run?.translation?.some(Boolean) ? TRACK_TAG.bilingual : TRACK_TAG.transcript
}
