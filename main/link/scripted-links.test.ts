/*
 * Takes links through recognition, download and transcription with results from a scenario, and
 * checks the statuses, errors and retries that follow. A scenario is keyed by task id and has to
 * be loaded before the work starts. The stages are called in order, since a download needs a
 * format from the recognition and a transcription needs the file. The tests share one action
 * object, the database and the download settings, so a changed setting is put back at the end of
 * its test.
 */
import { runMigrations } from '@main/core/database/migrate'
import { linkConfigService } from '@main/network/link-config.service'
import { LinkTranscriptionErrorType } from '@shared/link/task-error'
import { LinkDefaultDownloadFormat } from '@shared/types/download-config'
import { LinkTranscriptionTaskStatus as Status } from '@shared/types/record-status'
import { beforeAll, expect, onTestFinished, test, vi } from 'vitest'
import { recordEvents } from '../../tests/support/ml-engine'
import { linkTranscriptAction as transcripts } from './history/link-transcript.action'
import { linkTranscriptionAction as links } from './link-transcription.action'
import { type LinkScenario, scriptedLinks } from './scripted-links'

vi.mock('@platform', () => import('@platform/testing'))

const load = (__e2eScenario?: LinkScenario) => links.updateDownloadConfig({ __e2eScenario })

beforeAll(async () => {
  await runMigrations()
  await linkConfigService.updateDownloadConfig({ downloadPath: `${process.env.QM_APP_USER_DATA_DIR}/downloads` })
  vi.stubEnv('QM_E2E', '1')
  vi.stubEnv('PLAYWRIGHT_E2E', '1')
})

test('a scripted link takes the whole road, with failures and retries, on nothing but its scenario', async () => {
  const quick = { delayMs: 0, failAttempts: 1 }
  const transcription = { ...quick, details: 'The model was busy' }
  await load({ tasks: { talk: { recognition: { title: 'Talk' }, download: quick, transcription } } })
  const events = recordEvents()
  // The id is the v parameter in lower case, which is why the scenario's key is talk and not Talk.
  const [task] = await links.createTask({ urls: ['https://example.org/watch?v=Talk'] })
  expect(task!.id).toBe('talk')
  await links.recognizeTask('talk')
  expect(task!.recognition).toMatchObject({ title: 'Talk', duration: 120, platform: 'example.org' })
  await links.startDownload('talk', task!.recognition!.formats![0]!)
  await expect.poll(() => task!.status).toBe(Status.PrepareTranscription)
  // The download's scripted failure is repeated without a call from here. The task is back at
  // PrepareDownload for a moment, with one retry counted.
  expect(events('link-transcription.task.status-update')).toContainEqual(
    expect.objectContaining({ status: Status.PrepareDownload, retryAttempts: 1 }),
  )
  // A failed transcription is not repeated by itself: the call rejects, and the task keeps the
  // scripted words.
  await expect(links.startTranscription('talk')).rejects.toThrow()
  expect(task).toMatchObject({
    status: Status.Error,
    error: { stage: 'transcription', details: transcription.details },
  })
  await links.retryDownload('talk')
  await links.startTranscription('talk')
  const transcript = await transcripts.getById(task!.transcriptId!)
  // The refused transcription counted as the first attempt, so the words come from the second.
  expect(transcript).toMatchObject({ fullText: 'E2E transcript for talk (attempt 2)', duration: 120 })
})

test('a finished link stays finished when its lost file cannot be had again', async () => {
  const { maxRetryAttempts } = linkConfigService.getDownloadConfig()
  // One more than the retries makes the whole first request fail: with 3 retries, attempts 1 to 4
  // fail and the fifth succeeds.
  const download = { delayMs: 0, failAttempts: maxRetryAttempts + 1 }
  await load({ tasks: { lost: { recognition: {}, download, transcription: { delayMs: 0 } } } })
  const [task] = await links.createTask({ urls: ['https://example.org/lost'] })
  await links.recognizeTask('lost')
  // A transcript and a format without a file path make this a finished link whose file is lost.
  Object.assign(task!, { transcriptId: 'heard', selectedFormat: task!.recognition!.formats![0] })
  const events = recordEvents()
  await links.retryDownload('lost')
  await expect.poll(() => events('link-transcription.download.error')).toHaveLength(1)
  expect(task).toMatchObject({ status: Status.Completed, transcriptId: 'heard' })
  // The script's failures are used up now, so the same request brings the file, and the status has
  // not changed in between.
  await links.retryDownload('lost')
  await expect.poll(() => task!.downloadedFilePath).toBeTruthy()
  expect(task!.status).toBe(Status.Completed)
})

test('words that a full disk refuses are a failure, even if it refuses to tidy up as well', async () => {
  await load({ tasks: { full: { recognition: {}, download: { delayMs: 0 }, transcription: { delayMs: 0 } } } })
  const [task] = await links.createTask({ urls: ['https://example.org/full'] })
  await links.recognizeTask('full')
  await links.startDownload('full', task!.recognition!.formats![0]!)
  const refusal = new Error('database or disk is full')
  // Both the writing of the words and the tidying up fail, once each. The caller must still get
  // the refusal, and the task must not remain among the running ones.
  for (const step of ['updateById', 'deleteById'] as const) vi.spyOn(transcripts, step).mockRejectedValueOnce(refusal)
  await expect(links.startTranscription('full')).rejects.toThrow(refusal.message)
  expect([task!.status, links.hasRunningTasks()]).toEqual([Status.Error, false])
})

test('when a format is no longer offered, trying again reads the link anew and leaves the choice to the user', async () => {
  const gone = { delayMs: 0, failAttempts: 4, errorType: LinkTranscriptionErrorType.FormatNotAvailable }
  await load({ tasks: { gone: { recognition: {}, download: gone } } })
  const [task] = await links.createTask({ urls: ['https://example.org/gone'] })
  await links.recognizeTask('gone')
  await links.startDownload('gone', task!.recognition!.formats![0]!)
  await expect.poll(() => task!.status).toBe(Status.Error)
  await links.retryDownload('gone')
  // The format that failed is dropped, so the user chooses from what the new reading offers.
  expect(task).toMatchObject({ status: Status.PrepareDownload, selectedFormat: undefined })
})

test('when the best sound cannot be had, also after its retries, another format is chosen', async () => {
  // With this default the recognition goes on to the download by itself, so the test never starts
  // one.
  await links.updateDownloadConfig({ defaultDownloadFormat: LinkDefaultDownloadFormat.AudioOnly })
  onTestFinished(() => links.updateDownloadConfig({ defaultDownloadFormat: LinkDefaultDownloadFormat.Manual }))
  const { maxRetryAttempts } = linkConfigService.getDownloadConfig()
  // All attempts at the first format fail, the retries included, and only then is the next one
  // tried.
  await load({ tasks: { song: { recognition: {}, download: { delayMs: 0, failAttempts: maxRetryAttempts + 1 } } } })
  const events = recordEvents()
  const [task] = await links.createTask({ urls: ['https://example.org/song'] })
  await links.recognizeTask('song')
  await expect.poll(() => task!.status).toBe(Status.PrepareTranscription)
  expect(task!.selectedFormat?.formatId).toBe('audio-128k')
  // Giving up one format is not reported as a failed download as long as another works.
  expect(events('link-transcription.download.error')).toEqual([])
})

test('a scripted refusal has its own words', async () => {
  const refused = { result: 'error', errorType: LinkTranscriptionErrorType.GeoRestricted }
  await load({ tasks: { far: { recognition: refused } } })
  const [task] = await links.createTask({ urls: ['https://example.org/far'] })
  await links.recognizeTask(task!.id)
  expect(task).toMatchObject({ status: Status.Error, error: { type: refused.errorType, stage: 'recognition' } })
})

test('ids come from the links, each only once, and are random when nothing is scripted', () => {
  const used = new Set<string>()
  const id = (url: string, index = 0) => scriptedLinks.createTaskIdForInput(url, index, used)
  // Ids are in lower case. The second abc_12 gets -2 although its host differs, and the percent
  // sign of %20 becomes a hyphen.
  expect([id('https://a.test/?v=AbC_12'), id('https://b.test/abc_12'), id('https://a.test/My%20Clip')]).toEqual([
    'abc_12',
    'abc_12-2',
    'my-20clip',
  ])
  // Without a usable link the index decides: 0 gives the letter a, while 26 lies past the alphabet
  // and gives the number 27.
  expect([id('no link', 0), id('no link', 26)]).toEqual(['task-a', 'task-27'])
  const long = 'x'.repeat(36)
  // The suffix must not make an id longer than 36 characters, so the second one is cut to 34
  // before -2 is added.
  expect([id(`https://a.test/${long}`), id(`https://a.test/${long}`)]).toEqual([long, `${'x'.repeat(34)}-2`])
  vi.stubEnv('PLAYWRIGHT_E2E', '')
  expect(id('https://a.test/?v=AbC_12')).toMatch(/^[0-9a-f-]{36}$/)
})
