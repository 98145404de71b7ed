/*
 * Interrupts recordings by a kill, a reload and a restart, and checks what the recovery dialog
 * then offers, saves and deletes. Both tests use one application, and the first leaves a recovered
 * file in the usual folder but no pending entry. The second counts on that: it expects exactly its
 * own two recordings and recovers into a new folder.
 */
import { mkdirSync, readdirSync } from 'node:fs'
import { join } from 'node:path'
import type { PendingRecording } from '@shared/types/recording'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { TestApp } from './support/app'
import { buttonOf, shown } from './support/main-window'
import { probe, reached, recordVoice, startRecorder } from './support/recording'
import { type SoundServer, startSoundServer } from './support/sound-server'

const RECORDED_SECONDS = 4

let sound: SoundServer
let app: TestApp

const button = (name: string | RegExp) => buttonOf(app)(name)
const dialog = () => app.page.getByTestId('recording-recovery')
const pending = async () =>
  (await app.action<{ value: PendingRecording[] }>('recordingRecovery.listPending')).value.map(
    (one) => one.finalFileName,
  )

async function recordFor(seconds: number): Promise<void> {
  await recordVoice(app)
  await reached(app.page.getByRole('timer'), seconds)
}

/**
 * Takes the first name with -Recovered in it, so the folder should hold a single such file.
 */
async function recovered(folder: string): Promise<{ seconds: number }> {
  const [name = ''] = readdirSync(folder).filter((each) => each.includes('-Recovered'))
  return probe(join(folder, name))
}

beforeAll(async () => {
  sound = await startSoundServer()
  app = await startRecorder(sound)
})

afterAll(async () => {
  await app?.dispose()
  sound?.stop()
})

test('a killed application leaves no process behind, and offers its recording at the next start', async () => {
  await recordFor(RECORDED_SECONDS)
  await app.kill()
  await expect.poll(() => app.leftProcesses()).toEqual([])
  await app.start()
  await dialog().getByText('Microphone recording').waitFor()

  // Putting the decision off closes the dialog but keeps the recording; the button with the count
  // leads back to it.
  await button('Decide later').click()
  await button('Interrupted recordings: 1').click()
  await button('Recover (1)').click()
  await dialog().waitFor({ state: 'hidden' })
  const folder = join(app.home, 'Music', 'Quillmere')
  // Less than two seconds may be lost: of 4 recorded, more than 2 must be in the file.
  expect((await recovered(folder)).seconds).toBeGreaterThan(RECORDED_SECONDS - 2)
  await app.page.locator('[data-note-id][aria-current]', { hasText: '-Recovered' }).waitFor()
  expect([await pending(), await button(/^Interrupted/).count()]).toEqual([[], 0])
})

test('a reload and a quit lose no more; one recording is recovered elsewhere and the other deleted', async () => {
  await recordFor(RECORDED_SECONDS)
  await app.page.reload()
  await shown(app)
  await dialog().waitFor()
  await button('Decide later').click()
  await recordFor(RECORDED_SECONDS)
  await app.restart()
  await dialog().waitFor()
  expect(await pending()).toHaveLength(2)

  const elsewhere = join(app.home, 'Elsewhere')
  mkdirSync(elsewhere)
  // The labels count the ticked entries: with one of two unticked, the button reads 1. The entry
  // left over is then deleted.
  await dialog().getByRole('checkbox').first().uncheck()
  await button('Recover to… (1)').click()
  await app.answerFileDialog(elsewhere)
  await expect.poll(pending).toHaveLength(1)
  await button('Delete (1)').click()
  await button('Delete').click()
  await dialog().waitFor({ state: 'hidden' })
  expect((await recovered(elsewhere)).seconds).toBeGreaterThan(RECORDED_SECONDS - 2)
  expect(await pending()).toEqual([])
  // The raw sound has to go too, for the recovered recording as well as for the deleted one.
  expect(
    readdirSync(join(app.userData, 'recovery'), { recursive: true }).filter((name) => /webm$/.test(String(name))),
  ).toEqual([])
})
