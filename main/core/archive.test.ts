import { mkdir, mkdtemp, readdir, readFile, stat, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { writeZip, type ZipEntry } from '../../scripts/build/zip'
import { extractArchive } from './archive'
import { CONFIG } from './config'

const file = (name: string, text = 'new', mode = 0o100644): ZipEntry => ({ name, content: Buffer.from(text), mode })
const link = (name: string, target: string) => file(name, target, 0o120777)

async function prepare(entries: ZipEntry[]) {
  const target = await mkdtemp(join(CONFIG.dirs.appDir, 'target-'))
  await writeFile(join(target, 'a.txt'), 'old')
  await writeZip(`${target}.zip`, entries)
  return { target, archive: `${target}.zip` }
}

test('replaces files of the same name, and keeps other files, modes and inner links', async () => {
  const { archive, target } = await prepare([file('a.txt'), file('bin/run', 'x', 0o100755), link('bin/a', '../a.txt')])
  await mkdir(join(target, 'bin'))
  await writeFile(join(target, 'bin/own'), 'kept')
  await extractArchive(archive, target)
  expect(await readFile(join(target, 'bin/a'), 'utf8')).toBe('new')
  expect(await readFile(join(target, 'bin/own'), 'utf8')).toBe('kept')
  expect((await stat(join(target, 'bin/run'))).mode & 0o100).toBeTruthy()
})

test.each([
  ['a path that climbs out', [file('../evil')]],
  ['an absolute path', [file('/tmp/evil')]],
  ['a link that leaves', [link('out', '/etc')]],
  ['links that leave only together', [link('here', '.'), link('up', 'here/..')]],
  ['a link made through a link', [link('out', '..'), link('out/evil', '.')]],
  ['damaged content', [file('b.txt', 'sound')]],
])('%s changes nothing', async (_what, entries) => {
  const { archive, target } = await prepare([file('a.txt'), ...entries])
  await writeFile(archive, (await readFile(archive, 'latin1')).replace('sound', 'wound'), 'latin1')
  await expect(extractArchive(archive, target)).rejects.toThrow()
  expect(await readdir(target)).toEqual(['a.txt'])
  expect(await readFile(join(target, 'a.txt'), 'utf8')).toBe('old')
})
