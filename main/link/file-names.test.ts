/*
 * Pins down the names that downloads get on disk, from the cleaning of a title to the marks that
 * tie a file to its task and format. Most checks share one task, whose video format has a separate
 * English sound format beside it. Other code recognises files by these names, so the expected
 * strings show which parts must stay put: title, task, format and the endings of unfinished files.
 */
import { writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { CONFIG } from '@main/core/config'
import type { LinkMediaFormat, LinkTask } from '@shared/link/task'
import { LinkTranscriptionTaskStatus } from '@shared/types/record-status'
import { expect, test, vi } from 'vitest'
import {
  appendTaskSuffixToFilename,
  buildAudioOnlyFastPathOutputTemplate,
  generateDownloadFilename,
  generateFilename,
  generateMergedFilename,
  generateStreamFilenames,
  getUniqueFileName,
  isStretchOf,
  isYtDlpTemporaryOrIntermediateFile,
  sanitizeFilename,
  toOutputTemplate,
} from './file-names'

vi.mock('@platform', () => import('@platform/testing'))

const english: LinkMediaFormat = {
  formatId: 'audio-English',
  displayName: '',
  ext: 'm4a',
  hasAudio: true,
  hasVideo: false,
  audioLanguageName: 'English',
}
/**
 * The id begins with capitals, while names carry its first eight characters in lower case, as
 * 0a1b2c3d.
 */
const task: LinkTask = {
  id: '0A1B2C3D-4e5f-4000-8000-000000000000',
  url: '',
  status: LinkTranscriptionTaskStatus.PrepareDownload,
  retryAttempts: 0,
  skipTranscription: false,
  pendingInitialTranscriptionConfig: false,
  createdAt: 0,
  updatedAt: 0,
  recognition: { supported: true, title: 'My Talk: Part 1' },
  selectedFormat: {
    ...english,
    formatId: '137',
    ext: 'webm',
    hasVideo: true,
    height: 1080,
    selectedAudioFormat: english,
  },
}

// Two limits show here. Plain letters stop at 100 characters; 42 emoji of 4 bytes each are only 42
// characters but already 168 bytes, and a 43rd would make 172. Leading dots go, so that no title
// makes a hidden file.
test.each([
  ['My Talk: Part 1?', 'My-Talk-Part-1'],
  [' .. ', 'download'],
  ['.hidden/../../etc', 'hidden-..-..-etc'],
  ['100% of $HOME %(id)s', '100%-of-HOME-%(id)s'],
  ['😀'.repeat(60), '😀'.repeat(42)],
  ['a'.repeat(150), 'a'.repeat(100)],
])('the title "%s" becomes the name %s', (title, name) => expect(sanitizeFilename(title)).toBe(name))

test('without a title, a name says where and when', () => {
  // Months count from 0, so 11 is December.
  vi.useFakeTimers({ now: Date.UTC(2026, 11, 21, 18, 12) })
  expect(generateDownloadFilename('', 'youtube', 720)).toBe('youtube-720p-20261221T1812.mp4')
  // A height of 0 is left out, 127.5 is rounded to 128k, and the slash in the extension becomes a
  // hyphen, as it would otherwise start a folder.
  expect(generateDownloadFilename('', undefined, 0, 127.5, 'm/4a')).toBe('128k-20261221T1812.m-4a')
  expect(generateDownloadFilename()).toBe('download-20261221T1812.mp4')
  // Without this, the later tests in this file would go on with the faked clock.
  vi.useRealTimers()
})

test('formats of one task never share a file, whatever their ids begin with', () => {
  // Both ids begin with "audio-", so a mark cut from their first letters would be the same for
  // both.
  const [one, other] = ['audio-English', 'audio-Deutsch'].map((id) => generateFilename(task, 'm4a', id))
  expect(one).toMatch(/^My-Talk-Part-1-0a1b2c3d-f[0-9a-f]{6}\.m4a$/)
  expect(other).not.toBe(one)
  // A name that already carries the marks of its task and format does not get them twice.
  expect(appendTaskSuffixToFilename(one!, task.id, 'audio-English')).toBe(one)
})

test('the names of a download in two streams', () => {
  expect(generateMergedFilename(task)).toBe('My-Talk-Part-1-1080p-English-0a1b2c3d.mp4')
  const streams = generateStreamFilenames(task, task.selectedFormat!, english)
  expect(streams.video).toMatch(/^My-Talk-Part-1-0a1b2c3d-f[0-9a-f]{6}\.mp4_video\.webm$/)
  // Each of these characters takes 3 bytes, so the bare title has 300, more than common file
  // systems allow for a name.
  const long = { ...task, recognition: { supported: true, title: '字'.repeat(100) } }
  const names = [generateMergedFilename(long), ...Object.values(generateStreamFilenames(long, english, english))]
  // The ending that the downloader may add takes 20 bytes, which leaves the name itself at most
  // 234.
  for (const name of names) expect(Buffer.byteLength(`${name}.part-Frag12345.part`)).toBeLessThan(255)
})

test('the downloader expands nothing of a title but its own extension', () => {
  const titled = { ...task, recognition: { supported: true, title: '100% %(id)s' } }
  const path = buildAudioOnlyFastPathOutputTemplate(titled, '/downloads')
  expect(path).toBe('/downloads/100%-%(id)s-0a1b2c3d.%(ext)s')
  // Doubled percent signs stand for plain ones in a template. Only the extension at the end keeps
  // its single sign and is filled in.
  expect(toOutputTemplate(path.slice('/downloads/'.length))).toBe('./100%%-%%(id)s-0a1b2c3d.%(ext)s')
})

test('a stretch of a broadcast belongs to its task and format, whatever the broadcast was called', () => {
  const stretch = 'News-18-00-0a1b2c3d-f012345.live1798426997259.mp4.part'
  // Against the stretch, the first stem differs in its title alone, the second in its format and
  // the third in its task.
  const stems = ['News-19-30-0a1b2c3d-f012345', 'News-18-00-0a1b2c3d-fabcdef', 'News-18-00-99999999-f012345']
  expect(stems.map((stem) => isStretchOf(stem, stretch))).toEqual([true, false, false])
})

test('a name that is taken gets the next free number', async () => {
  const folder = CONFIG.dirs.appDir
  await Promise.all(['talk.mp4', 'talk_1.mp4'].map((name) => writeFile(join(folder, name), '')))
  expect(await getUniqueFileName('talk.mp4', folder)).toBe('talk_2.mp4')
})

// The near misses matter most: "my.live.mp4" has no digits after "live", and "my_video.mp4" has no
// extension before "_video", so both are finished files. Capitals make no difference.
test.each([
  ['clip.mp4.part', true],
  ['a.mp4_video.webm.part', true],
  ['A.MP4_VIDEO.WEBM', true],
  ['talk-0a1b2c3d-f012345.live1798426997259.mp4', true],
  ['my.live.mp4', false],
  ['my_video.mp4', false],
  ['talk.mp4', false],
])('%s is still being downloaded: %s', (name, isUnfinished) => {
  expect(isYtDlpTemporaryOrIntermediateFile(`/downloads/${name}`)).toBe(isUnfinished)
})
