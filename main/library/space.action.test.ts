/*
 * Checks the spaces that group a user's data: which fields pages may set, how the list is ordered,
 * and where data goes when it is moved or its space is removed. Both tests work on one migrated
 * database, and the second uses the space with id 2 that the first has made.
 */
import { DB } from '@main/core/database/db'
import { runMigrations } from '@main/core/database/migrate'
import { aiChatSchema } from '@main/core/database/schema/ai'
import { linkTranscriptionTaskSchema } from '@main/core/database/schema/link'
import type { SpaceDataType, SpaceFields } from '@shared/types/records'
import { beforeAll, expect, test } from 'vitest'
import { seedMedia } from '../../tests/support/library'
import { readMediaRow } from './media-rows'
import { noteAction } from './note.action'
import { spaceAction as spaces } from './space.action'

beforeAll(runMigrations)

test('pages set only name and description, and the default space comes first', async () => {
  // The cast gets fields past the type check that pages must not set. The space still gets id 2,
  // stays in the list and does not become the default.
  const overreach = { name: 'apple', description: 'red', isDefault: true, deleted: true, id: 77 } as SpaceFields
  const { id } = await spaces.addOne(overreach)
  await spaces.updateSpace(id, { ...overreach, description: 'green' })
  await spaces.addOne({ name: 'Banana' })
  expect(await spaces.getAll()).toMatchObject([
    { name: 'Default', isDefault: true },
    { name: 'Banana' },
    { id: 2, name: 'apple', description: 'green', isDefault: false },
  ])
})

test('a media takes its document and chats along, and a removed space leaves all to the default one', async () => {
  const home = (await spaces.getDefault()).id
  const work = (await spaces.addOne({ name: 'Work' })).id
  const { id: mediaId } = seedMedia({ spaceId: home })
  // A deleted media in the same space must not show in the counts, which expect one.
  seedMedia({ spaceId: work, deleted: true })
  // Asking for the note is what creates it, hence the noteCount of 1 below.
  await noteAction.getByMediaId(mediaId)
  await DB.insert(linkTranscriptionTaskSchema).values({ id: 'link', url: 'https://example.org', spaceId: work })
  // The chat starts in a third space, so it is counted in the new one only if it follows its
  // media.
  await DB.insert(aiChatSchema).values({ title: 'chat', mediaId, spaceId: 2 })
  const everything = { mediaCount: 1, aiChatCount: 1, dictationHistoryCount: 0, noteCount: 1 }

  await spaces.moveDataToSpace('media', mediaId, work)
  expect(await spaces.getSpaceDataCounts(work)).toEqual(everything)
  expect(await spaces.getAllSpaceMediaCounts()).toMatchObject({ [home]: 0, [work]: 1 })

  // Being moved by the removal of a space must not make a media look freshly edited.
  const { updatedAt } = readMediaRow(mediaId)
  await spaces.remove(work)
  const counts = await spaces.getAllSpaceDataCounts()
  expect([counts[home], counts[work]]).toEqual([everything, undefined])
  expect(readMediaRow(mediaId).updatedAt).toBe(updatedAt)
  expect(DB.select().from(linkTranscriptionTaskSchema).all()).toMatchObject([{ id: 'link', spaceId: home }])

  await expect(spaces.remove(work)).rejects.toThrow('[DB_ACTION] Space not found')
  await expect(spaces.remove(home)).rejects.toThrow('[DB_ACTION] Cannot delete default space')
  // Every plain object inherits a member of this name, so a careless lookup by type would find
  // something instead of refusing.
  await expect(spaces.moveDataToSpace('constructor' as SpaceDataType, 1, home)).rejects.toThrow('Unsupported data type')
})
