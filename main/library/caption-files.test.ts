/*
 * Writes the same captions in each format, lets ffmpeg turn the file into SubRip, and compares
 * times and texts with the originals. It needs an `ffmpeg` command on the path.
 */
import { execFileSync } from 'node:child_process'
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { type Caption, convertSegmentToCaption } from '@shared/export/caption'
import { CaptionFormat, getCaptionFileExtension } from '@shared/export/formats'
import { CaptionFormatMapping } from '@shared/export/writers'
import { expect, test } from 'vitest'

/**
 * Each sample is a likely stumbling block: markup characters, text beyond ASCII, a blank caption,
 * a text that looks like a SubRip index, and a late start.
 */
const captions = convertSegmentToCaption(
  [
    { start: 0, stop: 123.4, text: ' Well, "R&D" isn\'t > 5%' },
    { start: 123.4, stop: 456.7, text: 'Grüße, 你好 🎉' },
    { start: 700, stop: 801, text: ' ' },
    { start: 5999.9, stop: 6100, text: '42' },
    { start: 3_700_012, stop: 3_700_345, text: 'Ten hours later' },
  ],
  [null, 'Greetings'],
)
const spoken = captions.filter(({ text }) => text)

/** ffmpeg is the independent reader: it turns our file into its own SubRip. */
function readBack(format: CaptionFormat): Caption[] {
  const file = join(process.env.QM_APP_USER_DATA_DIR!, `export.${getCaptionFileExtension(format)}`)
  writeFileSync(file, CaptionFormatMapping[format](captions))
  const srt = execFileSync('ffmpeg', ['-v', 'error', '-i', file, '-c:s', 'text', '-f', 'srt', '-'], {
    encoding: 'utf8',
    stdio: 'pipe',
  })
  const ms = (time: string) => {
    const [hours, minutes, seconds, fraction] = time.split(/[:,]/).map(Number)
    // `00:01:02,345` becomes (1 * 60 + 2) * 1000 + 345 = 62345.
    return ((hours! * 60 + minutes!) * 60 + seconds!) * 1000 + fraction!
  }
  // A match starts at the time line, which skips the index above it, and ends at the first empty
  // line.
  return [...srt.replaceAll('\r', '').matchAll(/^(\S+) --> (\S+)\n((?:.+\n)*)/gm)]
    .map(([, start, end, text]) => ({ start: ms(start!), end: ms(end!), text: text!.trim() }))
    .filter(({ text }) => text)
}

test.each([
  [CaptionFormat.Srt, 1],
  [CaptionFormat.Vtt, 1],
  [CaptionFormat.Smi, 1],
  [CaptionFormat.Ass, 10],
  [CaptionFormat.Ssa, 10],
  [CaptionFormat.Sub, 40],
])('ffmpeg reads %s back, in steps of %i ms', (format, step) => {
  // With a step of 40, a time of 1234 is expected back as 31 * 40 = 1240.
  const stepped = (ms: number) => Math.round(ms / step) * step
  expect(readBack(format)).toEqual(
    spoken.map(({ start, end, text }) => ({ start: stepped(start), end: stepped(end), text })),
  )
})

test('ffmpeg reads LRC back, each line with its start', () => {
  // A caption of two lines is expected as two entries with the same start.
  const lines = spoken.flatMap(({ start, text }) => text.split('\n').map((line) => [Math.round(start / 10) * 10, line]))
  expect(readBack(CaptionFormat.Lrc).map(({ start, text }) => [start, text])).toEqual(lines)
})
