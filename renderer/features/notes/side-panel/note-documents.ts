import { ipcDB } from '@renderer/ipc/db'
import { OBS_LOGGER } from '@renderer/services/log'
import { registerPendingSaves, SAVE_AGAIN_MS } from '@renderer/services/pending-saves'
import { sendError } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'

/** Milliseconds between two saves while the user types. */
export const THROTTLE_NOTE_INPUT = 500
/** A note full of pictures takes half a second to save, and would otherwise keep the application busy all the time. */
const REST_FACTOR = 5
const LONGEST_REST = 5000

/**
 * Reads and saves what the user writes beside a transcript. It outlives the editor, so a change keeps its media and its
 * place in the queue when the note is switched or the panel closed.
 */
class NoteDocuments {
  /** Reads the newest HTML by media id, until the database has confirmed it. */
  private readonly unsaved = new Map<number, () => string>()
  private writing: Promise<void> = Promise.resolve()
  private timer?: ReturnType<typeof setTimeout>
  private lastSaveAt = 0
  private period = THROTTLE_NOTE_INPUT

  /** What was typed last, whether or not it has reached the database. */
  async open(mediaId: number): Promise<string> {
    const content = this.unsaved.get(mediaId)?.() ?? (await ipcDB.note.getByMediaId(mediaId)).content
    this.lastSaveAt = Date.now()
    return content
  }

  change(mediaId: number, readHtml: () => string): void {
    this.unsaved.set(mediaId, readHtml)
    const wait = Math.min(this.lastSaveAt + this.period - Date.now(), this.period)
    if (wait > 0) this.timer ??= setTimeout(() => void this.flush(), wait)
    else void this.flush()
  }

  flush(): Promise<void> {
    clearTimeout(this.timer)
    this.timer = undefined
    if (this.unsaved.size > 0) this.lastSaveAt = Date.now()
    this.writing = this.writing.then(() => this.writeUnsaved())
    return this.writing
  }

  /** A text that cannot be written stays, and is tried again. */
  private async writeUnsaved(): Promise<void> {
    for (const [mediaId, readHtml] of [...this.unsaved]) {
      const begin = Date.now()
      try {
        await ipcDB.note.setContent(mediaId, readHtml())
        if (this.unsaved.get(mediaId) === readHtml) this.unsaved.delete(mediaId)
        this.period = Math.min(LONGEST_REST, Math.max(THROTTLE_NOTE_INPUT, REST_FACTOR * (Date.now() - begin)))
      } catch (error) {
        const extra = { error: tryGetErrorMessage(error) }
        OBS_LOGGER.error({ event: 'note.save', message: 'Failed to save the note', context: { mediaId }, extra })
        sendError(I18nKey.transcription.info.editNotSaved, { id: 'note-not-saved' })
        this.timer ??= setTimeout(() => void this.flush(), SAVE_AGAIN_MS)
      }
    }
  }
}

export const noteDocuments = new NoteDocuments()

registerPendingSaves(() => noteDocuments.flush())
