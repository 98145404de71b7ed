/*
 * Measures how long a link to a recording takes to become a stored transcript in the application,
 * beside the same work done by calling the programs directly. Both sides fetch the recording from
 * the media site started here, with the same downloader, model and parameters. The model and the
 * downloader are put into the data folder before the application starts. The recording and the
 * download format must be in place before the first round.
 */
import { copyFileSync, mkdirSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { buildWhisperFileCliArgs } from '@shared/constants/transcribe/whisper-cli-args'
import { defaultWhisperParams as params } from '@shared/constants/transcribe/whisper-params'
import type { LinkTask } from '@shared/link/task'
import { LinkDefaultDownloadFormat } from '@shared/types/download-config'
import { LinkTranscriptionTaskStatus as Status } from '@shared/types/record-status'
import { execa } from 'execa'
import { startApp } from '../../tests/support/app'
import { ffmpeg, recordSpeech } from '../../tests/support/librivox'
import { MediaSite } from '../../tests/support/media-site'
import { installTinyModel } from '../../tests/support/models'
import { cachedYtDlp } from '../setup/cached-downloader'
import { inSeconds, millisecondsOf, report, sideBySide } from './measure'
import { fiveMinutesOfSpeech } from './speech'

const ROUNDS = Number(process.env.QM_BENCH_ROUNDS ?? 3)

const site = await MediaSite.start()
const downloader = await cachedYtDlp()
const app = await startApp({
  prepare: async (userData) => {
    await installTinyModel(join(userData, 'data', 'models'))
    mkdirSync(join(userData, 'data', 'bin'), { recursive: true })
    copyFileSync(downloader, join(userData, 'data', 'bin', 'yt-dlp'))
  },
})
const inData = (...names: string[]) => join(app.userData, 'data', ...names)

/** From the paste to the stored transcript. */
async function throughTheApplication(): Promise<void> {
  const [created] = await app.action<LinkTask[]>('linkTranscription.createTask', { urls: [site.url('talk.mp3')] })
  const id = created?.id ?? ''
  const plan = { skipTranscription: false, transcriptionParams: params }
  // The plan is filed under the task's id before recognition is asked for, and carries the same
  // parameters that `byHand` uses.
  await app.action('linkTranscription.applyInitialTranscriptionPlans', { [id]: plan })
  await app.action('linkTranscription.recognizeTask', id)
  // Asks every 50 ms, so a time can come out that much too long. An error throws, or else a failed
  // task would never end the loop.
  for (;;) {
    const task = await app.action<LinkTask>('linkTranscription.getTask', id)
    if (task.status === Status.Error) throw new Error(JSON.stringify(task.error))
    if (task.status === Status.Completed) return
    await sleep(50)
  }
}

async function byHand(): Promise<void> {
  const [media, audioPath] = [inData('bare.mp3'), inData('bare.wav')]
  await execa(downloader, ['--ignore-config', '-f', 'bestaudio/best', '-o', media, site.url('talk.mp3')])
  await ffmpeg('-i', media, '-ar', '16000', '-ac', '2', '-c:a', 'pcm_s16le', audioPath)
  const modelPath = inData('models', 'tiny.bin')
  const args = buildWhisperFileCliArgs({ modelPath, audioPath, params, outputFile: inData('bare') })
  await execa(inData('scripts', 'whisper-scripts', 'quillmere-transcribe'), args)
  // yt-dlp skips a file that is already there, so without this the next round would measure no
  // download.
  await rm(media)
}

try {
  await recordSpeech(site.path('talk.mp3'), fiveMinutesOfSpeech())
  await app.action('linkTranscription.updateDownloadConfig', {
    defaultDownloadFormat: LinkDefaultDownloadFormat.AudioOnly,
  })
  const times = await sideBySide(
    ROUNDS,
    () => millisecondsOf(throughTheApplication),
    () => millisecondsOf(byHand),
  )
  // The application may take a fifth longer: 50 s by hand allow it 60 s.
  report('a link to five minutes of sound becomes a transcript', { ...inSeconds(times), ratioAtMost: 1.2 })
} finally {
  await app.dispose()
  await site.stop()
}
