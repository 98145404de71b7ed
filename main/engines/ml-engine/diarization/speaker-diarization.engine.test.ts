/*
 * Runs speaker diarization on a recorded conversation through the library action, and looks at the
 * answer, the result kept in the run history and the events sent on the way. Besides the good case
 * it covers a stop, a run without a finished transcription and a page that goes away. Engine,
 * ffmpeg and database are set up once, before the models are installed.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { CONFIG } from '@main/core/config'
import { runMigrations } from '@main/core/database/migrate'
import { runHistoryAction } from '@main/library/run-history.action'
import { speakerDiarizationAction as action } from '@main/library/speaker-diarization.action'
import type { Sender } from '@platform'
import { mapSpeakerTurnsToSegments } from '@shared/speaker-turns'
import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { seedMedia, seedRun, segmentsOf } from '../../../../tests/support/library'
import { installLargeModel, installMlEngine, largeTestFile, recordEvents } from '../../../../tests/support/ml-engine'
import { installFfmpeg } from '../../../../tests/support/runtime'

const conversation = largeTestFile('test-audio/two-speakers.wav')
const page = { onGone: () => () => {} } as unknown as Sender
/**
 * Holds the reason why the tests are skipped; undefined means that the recording and the models
 * are there.
 */
let missing: string | undefined

beforeAll(async () => {
  await Promise.all([installMlEngine(), installFfmpeg(), runMigrations()])
  missing = conversation ? await installLargeModel('speaker-diarization') : 'the conversation is not in QM_TEST_MODELS'
})
beforeEach(({ skip }) => skip(missing !== undefined, missing))

const runOfConversation = (transcripts = segmentsOf('words')) =>
  seedRun({ mediaId: seedMedia({ filePath: conversation }).id, transcripts })

test('a conversation of two gets two speakers, each with their own sentences', async () => {
  const reference = readFileSync(conversation!.replace(/wav$/, 'rttm'), 'utf8').trim().split('\n')
  // In an RTTM line the fourth field is the start and the fifth the length, both in seconds, and
  // the eighth is the speaker. Segments count in hundredths of a second: start 1.5 and length 2.25
  // give 150 to 375. Turns of 1.5 seconds or less are dropped by the filter.
  const sentences = reference
    .map((line) => line.split(' '))
    .map(([, , , start, length, , , name]) => ({ text: name!, start: +start! * 100, stop: (+start! + +length!) * 100 }))
    .filter(({ start, stop }) => stop - start > 150)
  const { id } = runOfConversation(sentences)
  const events = recordEvents()

  expect(await action.run(id, { numThreads: 2 }, page)).toMatchObject({ type: 'success', value: { speakerCount: 2 } })
  const { turns } = (await runHistoryAction.getOne(id)).speakerDiarizationResult!
  const found = mapSpeakerTurnsToSegments(sentences, turns)
  // Compares the pattern and not the names, because the engine labels speakers in its own way.
  // Speakers A, B, A give true, false, true under whatever names.
  const isFirstSpeaker = (speakers: unknown[]) => speakers.map((speaker) => speaker === speakers[0])
  expect(isFirstSpeaker([...found.values()])).toEqual(isFirstSpeaker(sentences.map(({ text }) => text)))
  const progress = events('speaker-diarization.progress').map((event) => event.progress)
  expect([progress[0], progress.at(-1)]).toEqual([0, 1])
  expect(events('speaker-diarization.complete')).toEqual([
    { runHistoryId: id, speakerCount: 2, turnCount: turns.length },
  ])
  expect(readdirSync(CONFIG.dirs.cacheDir).filter((name) => name.startsWith('speaker-'))).toEqual([])
})

test('a stop counts before the engine has started, and an unfinished run is refused without an event', async () => {
  const { id } = runOfConversation()
  const events = recordEvents()
  // Both calls are made in one go, so `stop` arrives while `run` is still at an early wait.
  const [answer] = await Promise.all([action.run(id, {}, page), action.stop()])
  expect(answer).toEqual({ type: 'error', message: 'error.pleaseTryAgain' })
  expect((await runHistoryAction.getOne(id)).speakerDiarizationResult).toBeNull()

  const unfinished = seedRun({ isFinished: false, transcripts: segmentsOf('words') })
  expect(await action.run(unfinished.id, {}, page)).toMatchObject({
    message: expect.stringContaining('NoTranscription'),
  })
  expect(events('speaker-diarization.error')).toEqual([{ runHistoryId: id, error: 'error.pleaseTryAgain' }])
})

test('the work ends with the page that asked for it', async () => {
  const { id } = runOfConversation()
  const onGone = vi.fn((_listener: () => void) => () => {})
  const events = recordEvents()
  const answer = action.run(id, {}, { onGone } as unknown as Sender)
  // The page may only go once the work is under way; otherwise this would test a refusal at the
  // start.
  await expect.poll(() => events('speaker-diarization.progress')).not.toEqual([])
  // Calls the listener that the action registered last, which plays the part of the page closing.
  onGone.mock.lastCall?.[0]()
  expect(await answer).toMatchObject({ type: 'error' })
  expect((await runHistoryAction.getOne(id)).speakerDiarizationResult).toBeNull()
})
