import { join, sep } from 'node:path'
import { DB } from '@main/core/database/db'
import { cachePrepare, newestFirst, notDeleted, readInPieces } from '@main/core/database/query-helpers'
import { watchTaskSchema as task } from '@main/core/database/schema/watch'
import { digestIn } from '@main/core/same-file'
import { I18nKey } from '@shared/i18n/keys'
import { WaitsFor, WatchTaskStatus } from '@shared/types/record-status'
import {
  ACTIVE_WATCH_TASK_STATUSES,
  FINISHED_WATCH_TASK_STATUSES,
  RUNNING_WATCH_TASK_STATUSES,
  type WatchConfig,
  type WatchLossQuery,
  type WatchTask,
  type WatchTaskBrief,
  type WatchTaskFilter,
} from '@shared/types/watch'
import {
  and,
  asc,
  between,
  count,
  desc,
  eq,
  getTableColumns,
  gte,
  inArray,
  isNotNull,
  isNull,
  like,
  lte,
  ne,
  not,
  or,
  type SQL,
  sql,
} from 'drizzle-orm'

type Fields = typeof task.$inferInsert
export type TaskRow = typeof task.$inferSelect

export interface TaskQuery extends Omit<WatchTaskFilter, 'mode'> {
  status?: WatchTaskStatus | readonly WatchTaskStatus[]
}

/** What tells whether a file is the one that a task was made for. */
export type KnownFile = Pick<
  WatchTask,
  | 'id'
  | 'filePath'
  | 'fileName'
  | 'fileSize'
  | 'fileHash'
  | 'fileDuration'
  | 'status'
  | 'createdAt'
  | 'updatedAt'
  | 'startedAt'
> &
  Pick<TaskRow, 'waitsFor' | 'fileOrigin' | 'fileModifiedAt' | 'fileTouchedAt' | 'fileHome'>

const { noSpeech } = I18nKey.watch.fsErrors
/** Behind all others. */
const LAST_NAME = '\u{10ffff}'
const WATCH_TASK_PATH_BATCH_SIZE = 50
const { transcripts, heardWith, exportedFileHash, waitsFor, crashes, ...shownColumns } = getTableColumns(task)
const { fileOrigin, fileModifiedAt, fileTouchedAt, fileHome, isCleared, ...briefColumns } = shownColumns
const knownColumns = {
  id: task.id,
  filePath: task.filePath,
  fileName: task.fileName,
  fileSize: task.fileSize,
  fileHash: task.fileHash,
  fileDuration: task.fileDuration,
  status: task.status,
  waitsFor: task.waitsFor,
  createdAt: task.createdAt,
  updatedAt: task.updatedAt,
  startedAt: task.startedAt,
  fileOrigin: task.fileOrigin,
  fileModifiedAt: task.fileModifiedAt,
  fileTouchedAt: task.fileTouchedAt,
  fileHome: task.fileHome,
}

/** Nearly all rows are live, and many are of one folder. The plus keeps SQLite from searching by that. */
const isLiveRow = sql`+${task.deleted} = 0`
const isOfFolder = sql`+${task.watchConfigId} = ${sql.placeholder('watchConfigId')}`

/** Longer than an empty list. Reads no text. */
const hasTranscript = sql`coalesce(octet_length(${task.transcripts}), 0) > 2`
const isBelow = (folderPath: string) => between(task.filePath, join(folderPath, sep), join(folderPath, LAST_NAME))
const isOfRecording = ({ filePath, fileHash }: TaskRow) =>
  and(eq(task.filePath, filePath), eq(task.fileHash, fileHash)) as SQL

const statements = cachePrepare(() => ({
  byId: DB.select()
    .from(task)
    .where(eq(task.id, sql.placeholder('id')))
    .prepare(),
  byIds: DB.select(briefColumns)
    .from(task)
    .where(sql`${task.id} in (select value from json_each(${sql.placeholder('ids')}))`)
    .orderBy(...newestFirst(task))
    .prepare(),
  byPaths: DB.select(knownColumns)
    .from(task)
    .where(and(sql`${task.filePath} in (select value from json_each(${sql.placeholder('paths')}))`, isLiveRow))
    .orderBy(desc(task.id))
    .prepare(),
  byNameAndSize: DB.select(knownColumns)
    .from(task)
    .where(
      and(
        eq(task.fileName, sql.placeholder('fileName')),
        eq(task.fileSize, sql.placeholder('fileSize')),
        eq(task.watchConfigId, sql.placeholder('watchConfigId')),
        notDeleted(task),
      ),
    )
    .orderBy(asc(task.id))
    .prepare(),
  byContent: DB.select(knownColumns)
    .from(task)
    .where(
      and(
        or(
          eq(task.fileOrigin, sql.placeholder('fileOrigin')),
          // Earlier versions kept the digest alone.
          sql`${task.fileHash} in (${sql.placeholder('hash')}, ${sql.placeholder('digest')})`,
        ),
        isOfFolder,
        isLiveRow,
      ),
    )
    .orderBy(desc(task.id))
    .prepare(),
}))

function matching(query: TaskQuery): SQL | undefined {
  const { watchConfigId, status, search, startDate, endDate, after, limit = -1 } = query
  const statuses = typeof status === 'string' ? [status] : status
  return and(
    notDeleted(task),
    watchConfigId === undefined ? undefined : eq(task.watchConfigId, watchConfigId),
    // The first of many are found by their time. The plus keeps SQLite from reading all that have the same status.
    statuses && (limit > 0 ? sql`+${task.status} in ${[...statuses]}` : inArray(task.status, [...statuses])),
    search ? like(task.fileName, `%${search}%`) : undefined,
    startDate ? gte(task.createdAt, startDate) : undefined,
    endDate ? lte(task.createdAt, endDate) : undefined,
    after && sql`(${task.updatedAt}, ${task.id}) < (${after.updatedAt}, ${after.id})`,
  )
}

const findIds = (query: TaskQuery) =>
  DB.select({ id: task.id })
    .from(task)
    .where(matching(query))
    .orderBy(...newestFirst(task))
    .limit(query.limit ?? -1)
    .offset(query.offset ?? 0)
    .values()
    .flat()

/** The files of watched folders. Lists leave out removed rows, and have the most recently updated first. */
export const watchTaskDb = {
  create: (fields: Fields): WatchTask => DB.insert(task).values(fields).returning().get(),

  createAll(rows: Fields[]): void {
    if (rows.length > 0) DB.insert(task).values(rows).run()
  },

  /** A field that is left out stays as it is; null empties it. */
  update: (id: number, fields: Partial<Fields>): WatchTask | undefined =>
    DB.update(task).set(fields).where(eq(task.id, id)).returning().all()[0],

  /** Waits again, after a run that nobody let come to its end. */
  putBack: (id: number, fields?: Partial<Fields>) =>
    watchTaskDb.update(id, {
      status: WatchTaskStatus.Pending,
      progress: 0,
      errorMessage: null,
      waitsFor: null,
      startedAt: null,
      completedAt: null,
      ...fields,
    }),

  /** As if the file had just been found. An earlier transcript stays until the next one takes its place. */
  resetToPending: (id: number) => watchTaskDb.putBack(id, { crashes: 0 }),

  /** The row stays, but its file no longer counts as seen. */
  delete(id: number): void {
    watchTaskDb.update(id, { deleted: true })
  },

  hardDeleteByConfigId(configId: number): void {
    DB.delete(task).where(eq(task.watchConfigId, configId)).run()
  },

  /** Finds removed rows too. */
  findById: (id: number): TaskRow | undefined => statements().byId.get({ id }),

  /** Finds removed rows too. */
  findBrief: (id: number): WatchTaskBrief | undefined => statements().byIds.get({ ids: JSON.stringify([id]) }),

  /** The tasks of each path, in whichever folder and space, the newest first. */
  findByFilePaths(paths: readonly string[]): Map<string, KnownFile[]> {
    const found = new Map<string, KnownFile[]>(paths.map((path) => [path, []]))
    for (let start = 0; start < paths.length; start += WATCH_TASK_PATH_BATCH_SIZE) {
      const batch = JSON.stringify(paths.slice(start, start + WATCH_TASK_PATH_BATCH_SIZE))
      for (const known of statements().byPaths.all({ paths: batch })) found.get(known.filePath)?.push(known)
    }
    return found
  },

  findByFilePath: (path: string): KnownFile[] => watchTaskDb.findByFilePaths([path]).get(path) ?? [],

  findByFileNameAndSize: (fileName: string, fileSize: number, watchConfigId: number): KnownFile[] =>
    statements().byNameAndSize.all({ fileName, fileSize, watchConfigId }),

  /** Those that may be about a file of this content, or of this origin, whatever its name; the newest first. */
  findByContent: ({ hash, fileOrigin }: { hash: string; fileOrigin: number }, watchConfigId: number): KnownFile[] =>
    statements().byContent.all({ hash: hash || null, digest: digestIn(hash) || null, fileOrigin, watchConfigId }),

  /** Without the transcripts, which can be long. A `limit` below 0 means all. */
  findAllBrief: (query: TaskQuery = {}): WatchTaskBrief[] =>
    statements().byIds.all({ ids: JSON.stringify(findIds(query)) }),

  /** The same, for lists that may be long: others get their turns while it is read. */
  listBrief: (query: TaskQuery): Promise<WatchTaskBrief[]> =>
    readInPieces(findIds(query), (ids) => statements().byIds.all({ ids })),

  /** In the order in which they were found. */
  findPending: (watchConfigId: number): KnownFile[] =>
    DB.select(knownColumns)
      .from(task)
      .where(matching({ watchConfigId, status: WatchTaskStatus.Pending }))
      .orderBy(asc(task.id))
      .all(),

  findPendingIds: (watchConfigId: number) => watchTaskDb.findPending(watchConfigId).map(({ id }) => id),

  /** Few tasks wait for anything, so the plus keeps SQLite from searching by anything else. */
  findWaiting: (watchConfigId: number): KnownFile[] =>
    DB.select(knownColumns)
      .from(task)
      .where(
        and(inArray(task.waitsFor, Object.values(WaitsFor)), sql`+${task.watchConfigId} = ${watchConfigId}`, isLiveRow),
      )
      .all(),

  /** The completed ones in which there are words. */
  findHeard: ({ watchConfigId, taskId }: WatchLossQuery): KnownFile[] =>
    DB.select(knownColumns)
      .from(task)
      .where(
        and(
          matching({ watchConfigId, status: WatchTaskStatus.Completed }),
          taskId === undefined ? undefined : eq(task.id, taskId),
          hasTranscript,
        ),
      )
      .all(),

  /** Those that are still to be heard or cleared away, also by a folder inside this one. */
  findUnsettled: ({ id, folderPath }: WatchConfig): KnownFile[] =>
    DB.select(knownColumns)
      .from(task)
      .where(
        and(
          or(eq(task.watchConfigId, id), isBelow(folderPath)),
          notDeleted(task),
          or(inArray(task.status, [...ACTIVE_WATCH_TASK_STATUSES]), isNotNull(task.waitsFor)),
        ),
      )
      .all(),

  /**
   * Those of a folder whose files were to stay, but for rows of one recording. Some may be of another folder, of which this
   * one was a part.
   */
  findKept: (
    { id, folderPath, recursive }: Pick<WatchConfig, 'id' | 'folderPath' | 'recursive'>,
    except?: TaskRow,
    limit = -1,
  ): KnownFile[] =>
    DB.select(knownColumns)
      .from(task)
      .where(
        and(
          or(
            eq(task.watchConfigId, id),
            and(
              isBelow(folderPath),
              recursive ? undefined : sql`${task.filePath} = ${join(folderPath, sep)} || ${task.fileName}`,
            ),
          ),
          eq(task.isCleared, false),
          except && not(isOfRecording(except)),
          // What waits may still be heard and cleared away.
          or(
            eq(task.deleted, true),
            and(inArray(task.status, [...FINISHED_WATCH_TASK_STATUSES]), isNull(task.waitsFor)),
          ),
          // Nobody has left out a silent one.
          or(
            hasTranscript,
            and(ne(task.status, WatchTaskStatus.Completed), sql`${task.errorMessage} is not ${noSpeech}`),
          ),
        ),
      )
      .limit(limit)
      .all(),

  /** It may have removed rows, too. */
  noteCleared(recording: TaskRow, isCleared: boolean): void {
    DB.update(task).set({ waitsFor: null, isCleared }).where(isOfRecording(recording)).run()
  },

  /** What was written for this task, or for an earlier one of its path; the newest first. */
  findExports: ({ id, filePath }: TaskRow) =>
    DB.select({
      id: task.id,
      origin: task.fileOrigin,
      path: task.exportedFilePath,
      hash: task.exportedFileHash,
      transcripts: task.transcripts,
      updatedAt: task.updatedAt,
    })
      .from(task)
      .where(or(eq(task.id, id), eq(task.filePath, filePath)))
      .orderBy(desc(task.id))
      .all()
      .flatMap(({ path, hash, ...row }) => (path && hash ? { ...row, path, hash } : [])),

  findProcessing: () => watchTaskDb.findAllBrief({ status: RUNNING_WATCH_TASK_STATUSES }),

  count: (query: TaskQuery = {}): number =>
    DB.select({ total: count() }).from(task).where(matching(query)).get()?.total ?? 0,
}
