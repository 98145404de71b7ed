/*
 * Checks that what the application has stored outlasts a kill, and what a start does with damaged
 * files. The first test takes a file from the refusal through the pick to a transcript, kills and
 * restarts the application, and then has `play` read everything back through a real video element.
 * The others use `withDamaged` to plant a broken file before the first start.
 */
import { execFileSync } from 'node:child_process'
import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { defaultWhisperParams } from '@shared/constants/transcribe/whisper-params'
import { I18nKey } from '@shared/i18n/keys'
import { toPageAddress } from '@shared/page-address'
import type { Media, RunHistory } from '@shared/types/records'
import { expect, onTestFinished, test } from 'vitest'
import { createApp, startApp, type TestApp } from './support/app'

/**
 * Returns the function that `prepare` expects. Its `mkdirSync` is not recursive and fails if
 * `data` exists, so it has to run on a fresh user folder.
 */
function withDamaged(name: string, content: string) {
  return (userData: string) => {
    mkdirSync(join(userData, 'data'))
    writeFileSync(join(userData, 'data', name), content)
  }
}

/** Loads the file into a player, seeks into its second half, and reads its caption track. */
function play({ page }: TestApp, file: string, runId: number) {
  // `pathToFileURL` also escapes `%` and `#`, which `encodeURI` would not do for the latter: "100%
  // #1" becomes `100%25%20%231`. A bare `#` would cut the path off.
  const addresses = {
    media: toPageAddress(`quillmere://media${pathToFileURL(file).pathname}`),
    captions: toPageAddress(`http://localhost:1117/api/captions/default/${runId}.vtt`),
  }
  return page.evaluate(async ({ media, captions }) => {
    const player = document.body.appendChild(document.createElement('video'))
    const track = player.appendChild(document.createElement('track'))
    // The handlers are set before `src`, so that no event is missed. A position given before the
    // metadata is there is kept by the player and sought once it can be.
    const loaded = Promise.all([
      new Promise((done, fail) =>
        Object.assign(player, { onseeked: done, onerror: fail, src: media, currentTime: 250 }),
      ),
      new Promise((done, fail) => Object.assign(track, { onload: done, onerror: fail, src: captions })),
    ])
    // A track is disabled at first and would not load, so the promise above would never settle.
    // "hidden" loads the cues without drawing them.
    track.track.mode = 'hidden'
    await loaded
    // The text is read from the parsed cue, so escapes made for WebVTT have been undone and it
    // must equal what was typed.
    const cues = [...track.track.cues!].map((cue) => (cue as VTTCue).getCueAsHTML().textContent)
    return { duration: player.duration, position: player.currentTime, cues }
  }, addresses)
}

test('a picked file becomes a note that still plays, with its edited captions, after a kill', async () => {
  const app = await startApp()
  onTestFinished(() => app.dispose())
  const filePath = join(app.home, '100% #1 谈话.wav')
  execFileSync('ffmpeg', ['-v', 'error', '-f', 'lavfi', '-i', 'sine=d=300', filePath])
  const addMedia = () => app.database<Media>('media.addOne', { name: 'Talk', filePath, fileType: 'file', spaceId: 1 })

  await expect(addMedia()).rejects.toThrow(I18nKey.error.pathNotAllowed)
  await app.pickFiles({}, filePath)
  const media = await addMedia()
  const run = await app.database<RunHistory>('runHistory.addOne', media.id, defaultWhisperParams)
  await app.database('runHistory.finishRun', run.id, [{ text: 'heard', start: 0, stop: 100 }])
  // The new text holds a tag, the arrow that separates cue times and an ampersand, all of which
  // have a meaning in WebVTT. The final 0 is the index of the segment.
  await app.database('runHistory.editSegment', run.id, { text: 'a <b> --> R&D', start: 0, stop: 100 }, 0)

  await app.kill()
  await app.start()
  // No file is picked after the restart, so the right to play this one must have come from the
  // stored note.
  expect(await play(app, filePath, run.id)).toEqual({ duration: 300, position: 250, cues: ['a <b> --> R&D'] })
})

test('a damaged settings file is kept, the user is told, and the application works', async () => {
  const app = await startApp({ prepare: withDamaged('config.json', '{"theme":') })
  onTestFinished(() => app.dispose())
  // The copy is found by the beginning of its name, as the rest is not fixed here. The message
  // must then name exactly this file.
  const copy = readdirSync(join(app.userData, 'data')).find((name) => name.startsWith('config.json.damaged'))
  expect(await app.answerMessageBox('OK')).toContain(copy)
  expect(await app.action('feature.getTheme')).toBe('light')
})

test('a damaged database ends the start with a clear word, and stays as it was', async () => {
  const content = 'not a database '.repeat(500)
  const app = await createApp({ prepare: withDamaged('media-note.db', content) })
  onTestFinished(() => app.dispose())
  expect(await app.run()).toEqual({ code: 1, output: expect.stringContaining('The library file is damaged') })
  // Comparing all 7,500 characters shows that the failed start neither repaired nor replaced the
  // file.
  expect(readFileSync(join(app.userData, 'data', 'media-note.db'), 'utf8')).toBe(content)
})
