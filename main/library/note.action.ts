/*
 * Reads and writes the text kept beside a media, through statements that are prepared once and
 * shared. Reading by media creates an empty row where there is none, while saving does not. Both
 * writes also update the media row, in the same transaction, so neither change is stored without
 * the other.
 */
import { DB, inTransaction } from '@main/core/database/db'
import { cachePrepare, newestFirst, notDeleted } from '@main/core/database/query-helpers'
import { noteSchema as note } from '@main/core/database/schema/library'
import type { ListResult, Note } from '@shared/types/records'
import { and, eq, sql } from 'drizzle-orm'
import { readMediaRow, updateMediaRow } from './media-rows'
import { storeTyped } from './unstored-edits'

/**
 * `byMedia` lacks the `notDeleted` filter of the other two, so a row that they pass over is still
 * found here, and no second one is inserted.
 */
const statements = cachePrepare(() => ({
  byId: DB.select()
    .from(note)
    .where(and(eq(note.id, sql.placeholder('id')), notDeleted(note)))
    .prepare(),
  byMedia: DB.select()
    .from(note)
    .where(eq(note.mediaId, sql.placeholder('mediaId')))
    .orderBy(note.id)
    .prepare(),
  page: DB.select()
    .from(note)
    .where(notDeleted(note))
    .orderBy(...newestFirst(note))
    .limit(sql.placeholder('size'))
    .offset(sql.placeholder('offset'))
    .prepare(),
}))

/** The document that the user writes beside a transcript: one for each media. */
export class NoteAction {
  async getOne(id: number): Promise<Note> {
    const found = statements().byId.get({ id })
    if (!found) throw new Error('[Note] item not found')
    return found
  }

  /** Creates the document when the media has none. */
  async getByMediaId(mediaId: number, spaceId?: number): Promise<Note> {
    // `spaceId` counts only when a row is made. Without it the media row is read, which throws for
    // an unknown media.
    return statements().byMedia.get({ mediaId }) ?? this.addOne(mediaId, spaceId ?? readMediaRow(mediaId).spaceId)
  }

  /** `page` counts from 0. */
  async getAll(size: number, page: number): Promise<ListResult<Note>> {
    // Page 2 of size 10 starts at offset 20. The total counts beyond the page.
    const data = statements().page.all({ size, offset: page * size })
    return { total: await DB.$count(note, notDeleted(note)), data }
  }

  async addOne(mediaId: number, spaceId: number): Promise<Note> {
    return inTransaction(() => {
      updateMediaRow(mediaId)
      return DB.insert(note).values({ mediaId, spaceId, content: '' }).returning().get()
    })
  }

  async setContent(mediaId: number, content: string): Promise<Note | undefined> {
    return storeTyped(async () =>
      inTransaction(() => {
        // Runs even if the update below matches nothing and the answer is undefined.
        updateMediaRow(mediaId)
        return DB.update(note).set({ content }).where(eq(note.mediaId, mediaId)).returning().all()[0]
      }),
    )
  }
}

export const noteAction = new NoteAction()
