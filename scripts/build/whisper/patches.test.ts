/*
 * Fills a temporary folder with made-up source files that hold nothing but the texts the patches
 * look for, so whisper.cpp itself is not needed. The one test patches them as they are, then with
 * one text altered, then with each text doubled.
 */
import { mkdir, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { PATCHES, patchSource } from './patches'

test('each text is replaced, and a source that lacks one or holds it twice is refused', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'qm-patches-'))
  onTestFinished(() => rm(folder, { recursive: true }))
  const write = async (change: (source: string) => string) => {
    for (const [path, patches] of Object.entries(PATCHES)) {
      await mkdir(dirname(join(folder, path)), { recursive: true })
      await writeFile(join(folder, path), change(patches.map(([text]) => text).join('//\n')))
    }
  }
  // patchSource writes its result over its input, so each case has to lay the files out anew
  // first.
  await write((source) => source)
  await patchSource(folder)
  expect(await readFile(join(folder, 'src/whisper.cpp'), 'utf8')).toContain(
    '!(is_encoded && seek == 0) && !whisper_encode',
  )
  await write((source) => source.replace('// auto-detect language', '// tell the language'))
  await expect(patchSource(folder)).rejects.toThrow('holds this 0 times')
  // Splitting at a text that stands there twice gives three parts, and the message counts one
  // less.
  await write((source) => source + source)
  await expect(patchSource(folder)).rejects.toThrow('holds this 2 times')
})
