import type { LinkRecognitionResult } from '@shared/link/task'
import { isRecord } from '@shared/utils/is-record'
import { parseRecord } from '@shared/utils/parse-record'
import { type DownloaderFormat, parseMediaFormats } from './media-formats'
import { resolvePlatformIdentifier } from './platforms'

const SEPARATOR = ':::'
const METADATA_FIELDS = [
  'title',
  'duration',
  'thumbnail',
  'uploader',
  'channel',
  'extractor_key',
  'extractor',
  'is_live',
] as const
const MISSING = ['', 'NA', 'null', 'undefined', 'None']

/** Has the downloader print one line for each field. */
export const METADATA_OPTIONS = METADATA_FIELDS.flatMap((name) => ['--print', `${name}${SEPARATOR}%(${name})s`])

/** Letters of a title, name or address. A site may send megabytes, and every list of links would carry them. */
const LONGEST_TEXT = 2000
const HALF_CHARACTER = /[\uD800-\uDBFF]$/

type MetadataField = (typeof METADATA_FIELDS)[number]
type Description = Partial<Record<MetadataField | 'formats', unknown>>

export function parseRecognitionMetadataOutput(stdout: string, url: string): LinkRecognitionResult {
  const description = parseRecord(stdout) ?? readFields(stdout)
  if (!description) throw new Error('Failed to parse yt-dlp metadata output')
  return describe(description, url)
}

export function parseRecognitionFormatsOutput(stdout: string, url: string): LinkRecognitionResult {
  const description = parseRecord(stdout)
  if (!description) throw new Error('Failed to parse yt-dlp formats output')
  // Of a file whose server does not say what it is, there is no list: it is its own format.
  const formats = Array.isArray(description.formats) ? description.formats.filter(isRecord) : [description]
  return { ...describe(description, url), formats: parseMediaFormats(formats as DownloaderFormat[]) }
}

function readFields(text: string): Description | undefined {
  const fields = text
    .split(/\r?\n/)
    .map((line) => line.trim().split(SEPARATOR))
    .filter((parts) => parts.length > 1)
    .map(([name = '', ...value]) => [name.trim(), value.join(SEPARATOR).trim()] as const)
  const known = fields.filter(([, value]) => !MISSING.includes(value))
  return fields.length > 0 ? Object.fromEntries(known) : undefined
}

/** The formats are read apart, and what goes on the air is said only where it is so. */
type DescribedField = Exclude<keyof LinkRecognitionResult, 'formats' | 'error' | 'isLive' | 'recordedIn'>
type Described = { [Field in DescribedField]: LinkRecognitionResult[Field] } & Pick<LinkRecognitionResult, 'isLive'>

function describe(description: Description, url: string): Described {
  const text = (...names: MetadataField[]) => {
    const found = names.map((name) => description[name]).find((value) => typeof value === 'string' && value !== '')
    return typeof found === 'string' ? found.slice(0, LONGEST_TEXT).replace(HALF_CHARACTER, '') : undefined
  }
  const duration = Number(description.duration ?? Number.NaN)
  return {
    supported: true,
    title: text('title'),
    duration: Number.isFinite(duration) ? duration : undefined,
    thumbnail: text('thumbnail'),
    uploader: text('uploader', 'channel'),
    platform: resolvePlatformIdentifier(url, text('extractor_key', 'extractor')),
    ...(/^true$/i.test(String(description.is_live)) && { isLive: true }),
  }
}
