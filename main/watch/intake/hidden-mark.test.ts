import { expect, test } from 'vitest'
import { isBelowDotName } from './file-kinds'
import { MARK_READERS } from './hidden-mark'

test.each([
  ['/home/me/.recorder/out', '/home/me/.recorder/out/talk.mp3', false],
  ['/home/me/out', '/home/me/out/.cache/talk.mp3', true],
  ['/home/me/out', '/home/me/out/.talk.mp3', true],
  ['/home/me/out', '/home/me/out/a.b/talk.mp3', false],
])('below %s, %s is hidden by its name: %s', (folder, path, isHidden) => {
  expect(isBelowDotName(folder, path)).toBe(isHidden)
})

test.each([
  ['win32', 'A                    H:\\Talks\\A H B.mp3\r\n', false],
  ['win32', 'A  SH  R             H:\\Talks\\talk.mp3\r\n', true],
  ['win32', '     H               \\\\server\\H\\talk.mp3\r\n', true],
  ['win32', 'A                    \\\\server\\ H \\talk.mp3\r\n', false],
  ['darwin', 'hidden,uappnd\n', false],
  ['darwin', 'hidden\n', true],
] as const)('on %s, "%s" tells of a hidden mark: %s', (platform, output, isHidden) => {
  expect(MARK_READERS[platform]?.holdsMark(output)).toBe(isHidden)
})
