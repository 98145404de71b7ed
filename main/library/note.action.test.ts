/*
 * Runs the document store against a migrated database with seeded media. The rows outlive each
 * test, so the total of 1 holds because no test before it makes a document.
 */
import { runMigrations } from '@main/core/database/migrate'
import { beforeAll, expect, test } from 'vitest'
import { seedMedia } from '../../tests/support/library'
import { readMediaRow } from './media-rows'
import { noteAction as notes } from './note.action'

beforeAll(runMigrations)

test('a document is made once, at its first reading, in the space of its media', async () => {
  const { id } = seedMedia({ spaceId: 4 })
  // Nothing waits between lookup and insert, so the second call finds the row that the first has
  // made.
  const [first, second] = await Promise.all([notes.getByMediaId(id), notes.getByMediaId(id)])
  expect(first).toMatchObject({ mediaId: id, spaceId: 4, content: '' })
  expect(await notes.getAll(10, 0)).toEqual({ total: 1, data: [second] })
  await expect(notes.getByMediaId(9999)).rejects.toThrow('[DB_ACTION] Media not found')
  await expect(notes.getOne(9999)).rejects.toThrow('[Note] item not found')
})

test('saving stores the document and stamps its media', async () => {
  const updatedAt = '2020-01-01T00:00:00.000Z'
  const { id } = seedMedia({ updatedAt })
  // With no document yet, the update matches no row and the text is dropped, but the media is
  // stamped.
  expect(await notes.setContent(id, '<p>lost</p>')).toBeUndefined()
  expect(readMediaRow(id).updatedAt).not.toBe(updatedAt)
  const note = await notes.getByMediaId(id)
  await notes.setContent(id, '<p>kept</p>')
  expect((await notes.getOne(note.id)).content).toBe('<p>kept</p>')
})
