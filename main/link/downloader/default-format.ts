import { LinkDefaultDownloadFormat } from '@shared/types/download-config'

/** What the choice needs to know of a format that a link offers. */
export interface RankedFormat {
  hasVideo: boolean
  hasAudio: boolean
  height?: number
  /** The total bit rate. */
  tbr?: number
  filesize?: number
}

function bestFirst<Format extends RankedFormat>(formats: Format[], ...keys: ('height' | 'tbr' | 'filesize')[]) {
  return formats.toSorted((a, b) => keys.map((key) => (b[key] ?? 0) - (a[key] ?? 0)).find(Boolean) ?? 0)
}

export function findBestAudioFormat<Format extends RankedFormat>(formats: Format[]): Format | undefined {
  const soundOnly = formats.filter(({ hasAudio, hasVideo }) => hasAudio && !hasVideo)
  return bestFirst(soundOnly, 'tbr')[0]
}

/** The format to download without asking. None leaves the choice to the user. */
export function selectDefaultFormat<Format extends RankedFormat>(
  formats: Format[],
  strategy: LinkDefaultDownloadFormat,
): (Format & { selectedAudioFormat?: Format }) | undefined {
  if (strategy === LinkDefaultDownloadFormat.Manual) return undefined
  const audio = findBestAudioFormat(formats)
  if (strategy === LinkDefaultDownloadFormat.AudioOnly) return audio

  const withPicture = formats.filter(({ hasVideo }) => hasVideo)
  const ranked = bestFirst(withPicture, 'height', 'tbr', 'filesize')
  const last = ranked.length - 1
  const video = ranked[{ high: 0, medium: Math.floor(last / 2), low: last }[strategy] ?? 0]
  if (!video) return audio
  // A picture without any sound to go with it has nothing to transcribe.
  return video.hasAudio ? { ...video } : audio && { ...video, selectedAudioFormat: audio }
}
