/*
 * Checks that the downloader's printed answers, either lines of fields or one JSON description,
 * turn into the same kind of recognition result. Both ways share the platform lookup and the
 * dropping of unknown values, so the link's host shows up wherever no extractor is named.
 */
import { expect, test } from 'vitest'
import { parseRecognitionFormatsOutput, parseRecognitionMetadataOutput } from './recognition-output'

const url = 'https://www.example.org/talk'

test('metadata comes in lines, and what the downloader does not know is left out', () => {
  const lines =
    'title:::A ::: B\r\nduration:::12.5\nuploader:::NA\nchannel:::The Channel\nthumbnail:::None\nis_live:::True\nnoise'
  // The title keeps its inner separator, and the channel stands in for the unknown uploader.
  expect(parseRecognitionMetadataOutput(lines, url)).toEqual({
    supported: true,
    title: 'A ::: B',
    duration: 12.5,
    uploader: 'The Channel',
    platform: 'example.org',
    isLive: true,
  })
  // Fields that are all unknown still count as an answer; only output without a single separator
  // throws.
  expect(parseRecognitionMetadataOutput('title:::NA\nduration:::NA', url)).toEqual({
    supported: true,
    platform: 'example.org',
  })
  const endless = parseRecognitionMetadataOutput(`title:::${'A'.repeat(1e6)}`, url)
  expect(endless.title).toHaveLength(2000)
  expect(() => parseRecognitionMetadataOutput('noise', url)).toThrow('Failed to parse yt-dlp metadata output')
})

test('formats come as one description', () => {
  const description = { title: 'A', duration: null, extractor_key: 'Youtube', formats: [{ ext: 'mp4' }, null] }
  const { formats, ...known } = parseRecognitionFormatsOutput(JSON.stringify(description), url)
  expect(known).toEqual({ supported: true, title: 'A', platform: 'youtube' })
  expect(formats).toHaveLength(1)
  // Without a formats list the description itself must serve as the one format.
  const file = { title: 'A', direct: true, format_id: '0', ext: 'flac', url }
  expect(parseRecognitionFormatsOutput(JSON.stringify(file), url).formats).toMatchObject([
    { formatId: '0', ext: 'flac' },
  ])
  expect(() => parseRecognitionFormatsOutput('[]', url)).toThrow('Failed to parse yt-dlp formats output')
})
