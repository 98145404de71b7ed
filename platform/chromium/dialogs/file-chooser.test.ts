import { mkdirSync, writeFileSync } from 'node:fs'
import { homedir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { judge, listFolder, startingPoint } from './file-chooser'

const folder = join(process.env.QM_APP_USER_DATA_DIR!, 'files')
const at = (name: string) => join(folder, name)
mkdirSync(at('talks'), { recursive: true })
for (const name of ['10.wav', '9.WAV', 'notes.txt', '.hidden.wav']) writeFileSync(at(name), '')

test('lists folders first, then the files that pass the filter, in natural order', async () => {
  const { entries } = await listFolder(folder, 'file', { name: 'Sound', extensions: ['wav'] })
  expect(entries.map(({ name }) => name)).toEqual(['talks', '9.WAV', '10.wav'])
})

test.each([
  [undefined, at('talks'), at('talks'), ''],
  ['new.srt', at('talks'), at('talks'), 'new.srt'],
  [at('notes.txt'), at('talks'), folder, 'notes.txt'],
  [undefined, at('unplugged'), homedir(), ''],
])('for %s, having last been in %s, it opens in %s', async (defaultPath, lastFolder, opened, name) => {
  expect(await startingPoint(defaultPath, lastFolder)).toEqual({ folder: opened, name })
})

test.each([
  ['file', ['talks'], false, { type: 'enter', folder: at('talks') }],
  ['file', ['talks', '10.wav'], false, { type: 'chosen', paths: [at('10.wav')] }],
  ['file', ['none.wav'], false, { type: 'refused', reason: 'notFound' }],
  ['folder', ['10.wav'], false, { type: 'refused', reason: 'notFound' }],
  ['save', ['none/new.txt'], false, { type: 'refused', reason: 'notFound' }],
  ['save', ['notes.txt'], false, { type: 'refused', reason: 'replaceQuestion' }],
  ['save', ['notes.txt'], true, { type: 'chosen', paths: [at('notes.txt')] }],
] as const)('choosing a %s with %o (may replace: %s)', async (mode, names, mayReplace, verdict) => {
  expect(await judge(mode, names.map(at), mayReplace)).toEqual(verdict)
})
