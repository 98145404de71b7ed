/*
 * Feeds lines to the session authority and reads back what `KeptText` has put on the disk through
 * the recovery service. No note is made and no engine runs, so the files are all that is checked.
 */
import { recordingRecoveryService } from '@main/capture/recovery/recording-recovery.service'
import { USER_DATA_FOLDER } from '@main/capture/recovery/recovery-folders'
import { SessionTexts } from '@main/capture/recovery/session-texts'
import { CONFIG } from '@main/core/config'
import { RecordingMode, WhisperModel } from '@shared/types/enums'
import { expect, test, vi } from 'vitest'
import { KeptText } from './kept-text'
import { realtimeSessionAuthority as authority } from './session-authority.action'

vi.mock('@platform', () => import('@platform/testing'))

test('the line in progress is on the disk too, until it is finished', async () => {
  const recording = await recordingRecoveryService.createSession({
    scene: 'realtime-microphone',
    recordingMode: RecordingMode.Audio,
    saveLocation: CONFIG.dirs.cacheDir,
    tempFileName: 'talk.webm',
    finalFileName: 'talk.m4a',
  })
  const { sessionId } = authority.startSession('microphone')
  // Must exist before the first line is said, since it follows the authority only from its
  // construction on.
  const kept = new KeptText(recording, { params: { engine: 'whisper-realtime', model: WhisperModel.Tiny } }, sessionId)
  // A new reader each time, so the answer comes from the folder and not from a reader's memory.
  const afterKill = async () => (await new SessionTexts(USER_DATA_FOLDER).read(recording.sessionId))?.segments
  const say = (text: string, isNew: boolean) => authority.applyRealtimeData('microphone', { text, isNew })

  say('To be', true)
  say('or not', false)
  // Polled because an unfinished line is written by a timer, 1000 ms after its first change.
  await expect.poll(afterKill).toMatchObject([{ text: 'To be' }, { text: 'or not' }])
  say('or not to be', true)
  await expect.poll(afterKill).toMatchObject([{ text: 'To be' }, { text: 'or not to be' }])
  kept.forget()
})
