import type { LinkMediaFormat } from '@shared/link/task'

/** A format as the downloader describes it. What it does not know is null or left out. */
export interface DownloaderFormat {
  format_id?: string | null
  ext?: string | null
  filesize?: number | null
  tbr?: number | null
  height?: number | null
  width?: number | null
  acodec?: string | null
  vcodec?: string | null
  language?: string | null
  lang?: string | null
}

const LANGUAGE_MAPPING: Readonly<Record<string, string>> = {
  en: 'English',
  zh: 'Chinese',
  'zh-cn': 'Chinese (Simplified)',
  'zh-tw': 'Chinese (Traditional)',
  ja: 'Japanese',
  ko: 'Korean',
  ar: 'Arabic',
  sv: 'Swedish',
  fi: 'Finnish',
  fr: 'French',
  de: 'German',
  es: 'Spanish',
  it: 'Italian',
  pt: 'Portuguese',
  ru: 'Russian',
  hi: 'Hindi',
  da: 'Danish',
  th: 'Thai',
  vi: 'Vietnamese',
  id: 'Indonesian',
  ms: 'Malay',
  tr: 'Turkish',
  pl: 'Polish',
  nl: 'Dutch',
  no: 'Norwegian',
}

export function getLanguageName(code?: string | null): string | undefined {
  return code ? (LANGUAGE_MAPPING[code.toLowerCase()] ?? code) : undefined
}

export function generateFormatDisplayName({ height, ext, tbr, format_id }: DownloaderFormat): string {
  const parts = [height && `${height}p`, ext?.toUpperCase(), tbr && `${Math.round(tbr)}k`]
  return parts.filter(Boolean).join(' ') || format_id || 'Unknown'
}

/** The formats to choose from, those with picture and sound first, then the best first. */
export function parseMediaFormats(described: DownloaderFormat[]): LinkMediaFormat[] {
  const offered = described.filter(({ ext }) => ext && ext !== 'mhtml')
  const isSoundOnly = ({ acodec, vcodec }: DownloaderFormat) => vcodec === 'none' && acodec !== 'none'
  const hasSoundApart = offered.some(isSoundOnly)
  return bestFirst(offered.map((format) => toMediaFormat(format, hasSoundApart)))
}

/**
 * Direct files and streams without a description name no codecs, and mostly hold both. But where a link also offers
 * its sound apart, a picture that names no sound has none.
 */
function toMediaFormat(format: DownloaderFormat, hasSoundApart: boolean): LinkMediaFormat {
  const { format_id, ext, filesize, tbr, height, width, acodec, vcodec } = format
  const hasVideo = vcodec !== 'none'
  const hasAudio = acodec ? acodec !== 'none' : !(hasVideo && hasSoundApart)
  const language = (hasAudio && (format.language || format.lang)) || undefined
  return {
    formatId: format_id ?? '',
    displayName: generateFormatDisplayName(format),
    ext: ext ?? '',
    filesize: filesize ?? undefined,
    tbr: tbr ?? undefined,
    height: height ?? undefined,
    width: width ?? undefined,
    hasAudio,
    hasVideo,
    audioLanguage: language,
    audioLanguageName: getLanguageName(language),
  }
}

/** By height where there is one, else by bit rate. Equal ones keep their order. */
function bestFirst(formats: LinkMediaFormat[]): LinkMediaFormat[] {
  const isWhole = ({ hasAudio, hasVideo }: LinkMediaFormat) => Number(hasAudio && hasVideo)
  return formats.toSorted(
    (a, b) =>
      isWhole(b) - isWhole(a) || (b.height ?? 0) - (a.height ?? 0) || (a.height ? 0 : (b.tbr ?? 0) - (a.tbr ?? 0)),
  )
}
