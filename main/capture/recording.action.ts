/*
 * Starts, feeds and ends the recording that is in progress, which is one of two kinds. A Recorder
 * gets its media from the page through sendData, while a CaptureEngineRecordingSession needs no
 * data from it. One holder keeps either kind, and the methods tell them apart with instanceof.
 * startRecord chooses the kind and reports it, so that the page knows whether to record and how to
 * show a preview. The remaining methods pass requests on to the source list and to the system's
 * privacy settings.
 */
import { randomUUID } from 'node:crypto'
import { CONFIG } from '@main/core/config'
import { OBS_LOGGER } from '@main/core/logger'
import { privacy, type Sender } from '@platform'
import { RecordingMode } from '@shared/types/enums'
import { IpcMainSendType } from '@shared/types/ipc'
import type { ActiveRecording, DesktopSource, SaveInfo } from '@shared/types/recording'
import { shouldUseCaptureEngineRuntime } from './engine/capture-path'
import { soundServerAnswers } from './engine/sound-server'
import { CaptureEngineRecordingSession } from './native-recording-session'
import { HeldRecording } from './recorder/held-recording'
import { Recorder } from './recorder/recorder'
import { checkSaveInfo } from './recorder/save-info'
import { listDesktopSources, savedSource, selectPrimaryDisplay, selectSource } from './sources/desktop-sources'
import { resolveConfiguredCaptureEngineSourceId } from './sources/source-matching'

/** Recordings of a screen or a window. A check's argument is read by the dispatcher's log. */
export class RecordingAction {
  private readonly held = new HeldRecording<Recorder | CaptureEngineRecordingSession>()

  async startRecord(given: SaveInfo, sender: Sender): Promise<ActiveRecording> {
    // Checked before the holder is asked, so a refused request leaves an open recording untouched.
    const saveInfo = checkSaveInfo(given)
    const recording = await this.held.begin(sender, async (previous) => {
      if (previous) {
        const isNative = previous instanceof CaptureEngineRecordingSession
        const event = `recordingaction.stop-previous-${isNative ? 'native-' : ''}record`
        OBS_LOGGER.warn({ event, message: 'Saving the recording that was still open' })
        // Awaited before the next one is made. If this save fails, the callback rejects and no new
        // recording is started.
        await save(previous)
      }
      OBS_LOGGER.info({ event: 'recordingaction', message: 'start record', context: { saveInfo } })
      // Chosen anew for each recording. The sound server is asked only on Linux, and only when the
      // engine would be used at all.
      const next = (await canEngineFilm()) ? await makeNativeSession(saveInfo, sender) : new Recorder()
      // The recording is handed to the holder only after it has started; a failed start rejects
      // startRecord instead.
      await (next instanceof Recorder ? next.start(saveInfo) : next.start())
      return next
    })
    // A Recorder has no session id of its own at this level, so the page gets a random one. The
    // engine's id is used unless it is missing or empty.
    return recording instanceof Recorder
      ? { recordPath: 'legacy', previewStrategy: 'renderer-media-recorder', sessionId: randomUUID() }
      : {
          recordPath: 'capture-engine',
          previewStrategy: 'display-video-only',
          sessionId: recording.sessionId || randomUUID(),
        }
  }

  /** The engine needs no data: what a page still sends then is ignored. */
  async sendData(chunk: Uint8Array | ArrayBuffer): Promise<void> {
    const { current } = this.held
    // Once its file has failed, a Recorder throws here, which rejects the page's call and so tells
    // it to stop sending.
    if (current instanceof Recorder) current.write(new Uint8Array(chunk))
  }

  /** Answers the path of the final file, or nothing when nothing was recorded. */
  stopRecord(): Promise<string | undefined> {
    // This only logs. The call still goes to the holder, which settles what happens without a
    // recording.
    this.warnOfNone()
    return this.held.save(RecordingMode.Video, save)
  }

  async cancelRecord(): Promise<void> {
    this.warnOfNone()
    await this.held.finish((recording) => recording.cancel())
  }

  /** A window that records pauses by itself. */
  async pauseRecord(): Promise<void> {
    const { current } = this.held
    if (current instanceof CaptureEngineRecordingSession) current.pause()
  }

  async resumeRecord(): Promise<void> {
    const { current } = this.held
    if (current instanceof CaptureEngineRecordingSession) current.resume()
  }

  getAllScreenAndWindows(): Promise<DesktopSource[]> {
    return listDesktopSources()
  }

  selectRecordApp(id: string, captureEngineSourceId?: string): Promise<void> {
    return selectSource(id, captureEngineSourceId)
  }

  selectPrimaryDisplaySource(): Promise<void> {
    return selectPrimaryDisplay()
  }

  /** Where the system does not tell, the attempt to capture will. */
  async checkMicrophonePermission(_source?: string): Promise<boolean> {
    // Only a clear denial counts as no: a status such as "not-determined" answers true.
    return (await privacy.getMediaAccessStatus('microphone')) !== 'denied'
  }

  async checkScreenCaptureAccess(_source?: string): Promise<boolean> {
    return (await privacy.getMediaAccessStatus('screen')) !== 'denied'
  }

  openMicrophonePermissionSettings(): Promise<void> {
    return privacy.openSettings('microphone')
  }

  openScreenRecordingPermissionSettings(): Promise<void> {
    return privacy.openSettings('screen')
  }

  private warnOfNone(): void {
    if (this.held.current) return
    OBS_LOGGER.warn({ event: 'recordingaction.recorder-is-null', message: 'There is no recording to end' })
  }
}

/**
 * Gives both kinds one way to end with a file, for stopRecord and for a recording that a new one
 * replaces.
 */
const save = (recording: Recorder | CaptureEngineRecordingSession) =>
  recording instanceof Recorder ? recording.saveRecordFile() : recording.stop()

/** Without a sound server the window still makes a film, if a silent one. */
const canEngineFilm = async () => shouldUseCaptureEngineRuntime() && (!CONFIG.isLinux || (await soundServerAnswers()))

async function makeNativeSession(saveInfo: SaveInfo, sender: Sender): Promise<CaptureEngineRecordingSession> {
  const sourceId = await resolveConfiguredCaptureEngineSourceId(savedSource())
  // The callback reads session, so it may run only after the constructor has returned; before
  // that, reading the constant would throw.
  const session: CaptureEngineRecordingSession = new CaptureEngineRecordingSession({
    saveInfo,
    sourceId,
    onInterrupted: (end) => {
      // The id is read when the interruption happens, not when the session is made. Since end is
      // spread last, a sessionId in it would win.
      const notice = { sessionId: session.sessionId ?? '', ...end }
      OBS_LOGGER.warn({ event: 'recordingaction.native-interrupted', message: end.reason, context: notice })
      sender.send(IpcMainSendType.RecordingNativeStateChanged, notice)
    },
  })
  return session
}

export const recordingAction = new RecordingAction()
