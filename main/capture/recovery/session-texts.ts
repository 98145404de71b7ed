import { appendFile, mkdir, readFile, rm, truncate } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { isDeepStrictEqual } from 'node:util'
import { sizeOfFile } from '@main/core/files'
import { KeyedLock } from '@main/core/keyed-lock'
import { OBS_LOGGER } from '@main/core/logger'
import type { LiveNote } from '@shared/live/stream-group'
import { tryGetErrorMessage } from '@shared/log/errors'
import type { RecordingRecoverySession } from '@shared/types/recording'
import type { TranslationChoice } from '@shared/types/records'
import type { Segment } from '@shared/types/segment'
import { parseRecord } from '@shared/utils/parse-record'
import { recoveryFolder, withPathsOfToday } from './recovery-folders'

/** What a live session has understood, with all that its note needs. */
export interface SessionText {
  /** The recording's own record may lie on a drive that is gone. */
  session: RecordingRecoverySession
  note: LiveNote
  segments: Segment[]
  translationMap: Record<string, string>
  /** None when that has changed on the way. */
  translatedBy?: TranslationChoice | null
  runLog: string
}

/** One line of a file. */
export type TextChange =
  | { segment: Segment }
  | { translationMap: Record<string, string>; translatedBy?: TranslationChoice }
  | { unfinished: Segment | null }
  | { runLog: string; unfinished: null }
  | Pick<SessionText, 'session' | 'note'>

interface KeptText extends SessionText {
  /** The line in progress, which the next segment takes the place of. */
  unfinished?: Segment | null
}

function apply(text: KeptText, change: TextChange): void {
  if ('segment' in change) {
    text.segments.push(change.segment)
    text.unfinished = null
  } else if ('translationMap' in change) {
    Object.assign(text.translationMap, change.translationMap)
    const { translatedBy = null } = change
    const isAsBefore = text.translatedBy === undefined || isDeepStrictEqual(text.translatedBy, translatedBy)
    text.translatedBy = isAsBefore ? translatedBy : null
  } else Object.assign(text, change)
}

const withLastLine = ({ unfinished, ...text }: KeptText): SessionText =>
  unfinished ? { ...text, segments: [...text.segments, unfinished] } : text

const begin = (): Omit<SessionText, 'session' | 'note'> => ({ segments: [], translationMap: {}, runLog: '' })

interface HeldText {
  text: KeptText
  /** What the disk has not taken yet. */
  unwritten: string[]
  /** Called when the disk refuses some of it, and when it has taken all again. */
  tellUnwritten?: (isUnwritten: boolean) => void
  retry?: ReturnType<typeof setTimeout>
}

/** A full disk may have room again long before anybody speaks. */
const RETRY_MS = 3000

/**
 * Keeps the words of live sessions until they are a note, each as soon as it is said. They lie with the application's
 * own data: a drive that is unplugged takes a recording with it, but not what was said.
 */
export class SessionTexts {
  private readonly held = new Map<string, HeldText>()
  private readonly writing = new KeyedLock()

  constructor(private readonly userData: string) {}

  begin(session: RecordingRecoverySession, note: LiveNote, tellUnwritten?: HeldText['tellUnwritten']): void {
    this.held.set(session.sessionId, { text: { session, note, ...begin() }, unwritten: [], tellUnwritten })
    this.write(session.sessionId, { session, note })
  }

  add(sessionId: string, change: TextChange): void {
    const held = this.held.get(sessionId)
    if (!held) return
    apply(held.text, change)
    this.write(sessionId, change)
  }

  isHeld(sessionId: string): boolean {
    return this.held.has(sessionId)
  }

  /** Also of a session that an earlier run of the application has left. */
  async read(sessionId: string): Promise<SessionText | undefined> {
    const held = this.held.get(sessionId)
    if (held) return withLastLine(held.text)
    const lines = (await readFile(this.pathOf(sessionId), 'utf8').catch(() => '')).split('\n')
    const text = begin() as KeptText
    // A line that was cut off, as by a full disk, was written once more.
    for (const change of lines.map(parseRecord)) if (change) apply(text, change as TextChange)
    text.segments = [...new Map(text.segments.map((segment) => [segment.id, segment])).values()]
    return text.session && text.note ? withLastLine({ ...text, session: withPathsOfToday(text.session) }) : undefined
  }

  async forget(sessionId: string): Promise<void> {
    this.held.delete(sessionId)
    await this.writing.run(sessionId, () => rm(this.pathOf(sessionId), { force: true }))
  }

  private pathOf(sessionId: string): string {
    return join(recoveryFolder(this.userData), 'texts', `${sessionId}.jsonl`)
  }

  /** Whether something would be lost with this process. Offers it to the disk once more before that. */
  async hasUnwritten(): Promise<boolean> {
    await Promise.all([...this.held.keys()].map((sessionId) => this.offer(sessionId)))
    return [...this.held.values()].some(({ unwritten }) => unwritten.length > 0)
  }

  private write(sessionId: string, change: TextChange): void {
    this.held.get(sessionId)?.unwritten.push(`\n${JSON.stringify(change)}`)
    void this.offer(sessionId)
  }

  /** What the disk does not take now, it is offered again until it does. */
  private offer(sessionId: string): Promise<void> {
    const path = this.pathOf(sessionId)
    return this.writing.run(sessionId, async () => {
      const held = this.held.get(sessionId)
      if (!held || held.unwritten.length === 0) return
      const { unwritten, tellUnwritten } = held
      const count = unwritten.length
      const sizeBefore = await sizeOfFile(path).catch(() => undefined)
      try {
        await mkdir(dirname(path), { recursive: true })
        await appendFile(path, unwritten.join(''), { flush: true })
        unwritten.splice(0, count)
        tellUnwritten?.(false)
      } catch (error) {
        const extra = { sessionId, error: tryGetErrorMessage(error) }
        OBS_LOGGER.warn({ event: 'recording-recovery.text', message: 'Live text was not written yet', extra })
        // Others need the last free bytes more than half a line does.
        if (sizeBefore !== undefined) await truncate(path, sizeBefore).catch(() => {})
        tellUnwritten?.(true)
        clearTimeout(held.retry)
        held.retry = setTimeout(() => this.offer(sessionId), RETRY_MS).unref()
      }
    })
  }
}
