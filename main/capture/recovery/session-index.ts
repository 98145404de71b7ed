/*
 * Keeps one JSON list of recording sessions, with just enough of each to find its files. Reading
 * drops what is not an entry and brings the paths up to date. Both ways of changing the list pass
 * through `change`, which reads it anew, edits it and writes it whole, for nothing is cached
 * between calls.
 */
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { writeFileAtomic } from '@main/core/files'
import { KeyedLock } from '@main/core/keyed-lock'
import type { RecordingRecoverySession } from '@shared/types/recording'
import { isRecord } from '@shared/utils/is-record'
import { parseRecord } from '@shared/utils/parse-record'
import { recoveryFolder, USER_DATA_FOLDER, withPathsOfToday } from './recovery-folders'

/**
 * The service takes `tempFilePath` and `saveLocation` from here and not from the session file, so
 * both must stay among these.
 */
const FIELDS = ['sessionId', 'scene', 'status', 'updatedAt', 'sessionFilePath', 'tempFilePath', 'saveLocation'] as const
export type SessionEntry = Pick<RecordingRecoverySession, (typeof FIELDS)[number]>

const isEntry = (value: unknown): value is SessionEntry =>
  isRecord(value) && typeof value.sessionId === 'string' && typeof value.sessionFilePath === 'string'

/** Finds the session files, which may lie in any save folder. They alone say what is true. */
export class RecordingRecoveryIndexService {
  private readonly changes = new KeyedLock()

  constructor(private readonly userData = USER_DATA_FOLDER) {}

  getActiveSessionsIndexPath(): string {
    return join(recoveryFolder(this.userData), 'active-sessions.json')
  }

  getCentralSessionFilePath(sessionId: string): string {
    return join(recoveryFolder(this.userData), 'sessions', `${sessionId}.json`)
  }

  /** The latest change comes last. */
  async listSessions(): Promise<SessionEntry[]> {
    const index = parseRecord(await readFile(this.getActiveSessionsIndexPath(), 'utf8').catch(() => ''))
    return Array.isArray(index?.sessions) ? index.sessions.filter(isEntry).map(withPathsOfToday) : []
  }

  upsertSession(session: RecordingRecoverySession): Promise<void> {
    const entry = Object.fromEntries(FIELDS.map((field) => [field, session[field]])) as unknown as SessionEntry
    // With a and b listed, a change to a gives b, a.
    return this.change((entries) => [...entries.filter(({ sessionId }) => sessionId !== entry.sessionId), entry])
  }

  removeSession(...sessionIds: string[]): Promise<void> {
    return this.change((entries) => entries.filter(({ sessionId }) => !sessionIds.includes(sessionId)))
  }

  private change(edit: (entries: SessionEntry[]) => SessionEntry[]): Promise<void> {
    const path = this.getActiveSessionsIndexPath()
    // Read, edit and write run as one step: two changes at once would otherwise start from the
    // same list, and the later write would drop the other's entry.
    return this.changes.run(path, async () => {
      const entries = await this.listSessions()
      const sessions = edit(entries)
      // When the last entry has just gone, the empty list is still written, else that entry would
      // be back at the next read.
      if (sessions.length === 0 && entries.length === 0) return
      await writeFileAtomic(path, JSON.stringify({ sessions }, null, 2))
    })
  }
}

export const recordingRecoveryIndexService = new RecordingRecoveryIndexService()
