import { recordingRecoveryService } from '@main/capture/recovery/recording-recovery.service'
import { OBS_LOGGER } from '@main/core/logger'
import type { LiveNote } from '@shared/live/stream-group'
import { tryGetErrorMessage } from '@shared/log/errors'
import type { RecordingRecoverySession } from '@shared/types/recording'
import type { Media } from '@shared/types/records'
import { realtimeSessionAuthority as authority } from './session-authority.action'

/** A line can take half a minute, and changes several times a second. */
const KEEP_PREVIEW_MS = 1000

/** Has each line of a session written down when it is said, whatever becomes of the page, the recording or this process. */
export class KeptText {
  private readonly stopFollowing: () => void
  private previewTimer?: ReturnType<typeof setTimeout>

  /** `contentId` is the session's, as the windows know it. */
  constructor(
    private readonly recording: RecordingRecoverySession,
    note: LiveNote,
    contentId: string,
    tellUnwritten?: (isUnwritten: boolean) => void,
  ) {
    const { sessionId } = recording
    recordingRecoveryService.keepText(recording, note, tellUnwritten)
    this.stopFollowing = authority.follow((delta) => {
      if (delta.sessionId !== contentId) return
      if (delta.type === 'preview') {
        this.previewTimer ??= setTimeout(() => {
          this.previewTimer = undefined
          const unfinished = authority.previewSegment(delta.scope) ?? null
          recordingRecoveryService.addText(sessionId, { unfinished })
        }, KEEP_PREVIEW_MS)
      }
      if (delta.type === 'commit') recordingRecoveryService.addText(sessionId, { segment: delta.segment })
      if (delta.type === 'translations') {
        const translatedBy = authority.getTranslationChoice(delta.scope)
        recordingRecoveryService.addText(sessionId, { translationMap: delta.translationMap, translatedBy })
      }
    })
  }

  /** For a session that is thrown away with its recording, or is over. */
  forget(): void {
    clearTimeout(this.previewTimer)
    this.stopFollowing()
  }

  /** What can't become a note now is offered with the interrupted recordings. */
  async becomeNote(runLog: string, savedPath?: string): Promise<Media | undefined> {
    const { sessionId } = this.recording
    this.forget()
    recordingRecoveryService.addText(sessionId, { runLog, unfinished: null })
    try {
      return await recordingRecoveryService.makeNote(sessionId, savedPath)
    } catch (error) {
      const extra = { savedPath, error: tryGetErrorMessage(error) }
      OBS_LOGGER.warn({ event: 'realtime.note', message: 'A live session did not become a note', extra })
      return undefined
    }
  }
}
