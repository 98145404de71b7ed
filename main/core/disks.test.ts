import { mkdtempSync, realpathSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'

vi.mock('@platform', () => import('@platform/testing'))
/** The disks that lie at these folders. */
const mounted = vi.hoisted(() => new Map<string, number>())
const looks = vi.hoisted((): string[] => [])
vi.mock('node:fs/promises', async (importOriginal) => {
  const original = await importOriginal<typeof import('node:fs/promises')>()
  const stat = async (path: string) => {
    looks.push(path)
    const dev = mounted.get(realpathSync(path))
    return Object.assign(await original.stat(path), dev !== undefined && { dev })
  }
  return { ...original, stat }
})

function start() {
  vi.resetModules()
  return import('./disks')
}

test.each(['its own name', 'a link on another disk'])(
  'the empty folder that a pulled disk leaves is not taken for it under %s, nor after a restart',
  async (name) => {
    const [top, home] = ['disk-', 'home-'].map((begin) => mkdtempSync(join(tmpdir(), begin))) as [string, string]
    onTestFinished(() => [top, home].forEach((path) => void rmSync(path, { recursive: true })))
    mounted.set(home, -2)
    symlinkSync(top, join(home, 'recordings'))
    const folder = name === 'its own name' ? top : join(home, 'recordings')
    const before = await start()
    await before.noteDiskOf(folder)
    expect(await before.isDiskAway(folder)).toBe(false)
    mounted.set(top, -1)
    await before.noteDiskOf(folder)
    expect(await before.isDiskAway(folder)).toBe(false)
    mounted.delete(top)
    const after = await start()
    for (const { isDiskAway } of [before, after]) {
      expect([await isDiskAway(folder), await isDiskAway(join(folder, 'transcripts'))]).toEqual([true, true])
    }

    writeFileSync(join(folder, 'talk.mp3'), 'The user no longer needs a disk for this.')
    expect(await after.isDiskAway(folder)).toBe(false)
    rmSync(join(folder, 'talk.mp3'))
    expect(await after.isDiskAway(folder)).toBe(true)

    const { app } = (await import('@platform')) as unknown as typeof import('@platform/testing')
    await Promise.all(app.emit('paths-chosen', [join(folder, 'talks')], 'open'))
    const next = await start()
    expect([await after.isDiskAway(folder), await next.isDiskAway(folder)]).toEqual([false, false])
  },
)

test('the disk of a folder is known once that is picked, also before anything lies there', async () => {
  const top = mkdtempSync(join(tmpdir(), 'disk-'))
  onTestFinished(() => rmSync(top, { recursive: true }))
  mounted.set(top, -1)
  const { isDiskAway } = await start()
  const { app } = (await import('@platform')) as unknown as typeof import('@platform/testing')
  await Promise.all(app.emit('paths-chosen', [join(top, 'new.srt')], 'save'))
  await Promise.all(app.emit('paths-chosen', [top], 'open'))
  mounted.delete(top)
  expect(await isDiskAway(top)).toBe(true)
})

test('whoever picks thousands of files does not wait for a look at each', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'talks-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  const paths = Array.from({ length: 100 }, (_, index) => join(folder, `${index}.wav`))
  for (const path of paths) writeFileSync(path, '')
  await start()
  const { app } = (await import('@platform')) as unknown as typeof import('@platform/testing')
  looks.length = 0
  await Promise.all(app.emit('paths-chosen', paths, 'open'))
  expect(looks.length).toBeLessThan(paths.length)
})
