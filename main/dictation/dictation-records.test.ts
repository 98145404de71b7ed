/*
 * Runs the history and prompt actions against a migrated SQLite database, so the expectations are
 * about what the tables hold. The rows stay from one step to the next within a test, and ids such
 * as 1 and 2 count on tables that start empty.
 */
import { sqlite } from '@main/core/database/db'
import { runMigrations } from '@main/core/database/migrate'
import type { NewDictationHistory } from '@shared/dictation/history'
import { beforeAll, expect, test } from 'vitest'
import { dictationHistoryAction as history } from './dictation-history.action'
import { dictationPromptAction as prompts } from './dictation-prompt.action'

beforeAll(runMigrations)

const names = async () => (await prompts.getAll()).map(({ name }) => name)
const contents = (rows: { content: string }[]) => rows.map(({ content }) => content)

test('the history of a space or of all, newest first', async () => {
  const startTime = new Date('2026-03-01T10:00:00Z')
  const said = (content: string, spaceId: number): NewDictationHistory => {
    return { content, spaceId, startTime, endTime: startTime, language: 'en', model: 'Tiny' }
  }
  // The id 70 and the deleted flag from the caller are not adopted: the row gets id 1 and counts
  // as present.
  const first = await history.addOne({ ...said('one', 1), id: 70, deleted: true } as NewDictationHistory)
  expect(first).toMatchObject({ id: 1, deleted: false, startTime, aiOutput: '', aiServiceId: null })
  await history.addOne(said('two', 2))
  await history.addOne(said('three', 1))

  expect(contents(await history.getAll(1))).toEqual(['three', 'one'])
  // Space 0 stands for all spaces. The rows share one startTime, so their order can't come from
  // it.
  expect(contents(await history.getAll(0))).toEqual(['three', 'two', 'one'])
  expect(contents(await history.getRecent(1, 1))).toEqual(['three'])
  expect(contents(await history.getRecent(2))).toEqual(['three', 'two'])

  await history.removeOne(first.id)
  // A removed row is hidden from the lists but can still be updated, while an unknown id gives
  // undefined.
  expect(await history.update(first.id, { aiOutput: 'One.' })).toMatchObject({ content: 'one', aiOutput: 'One.' })
  expect(await history.update(99, { aiOutput: 'none' })).toBeUndefined()
  expect(contents(await history.getAll(1))).toEqual(['three'])
  await history.addOne({ ...said('Über İzmir', 1), model: 'Three' })
  // The total counts matches before limit and offset. 'THREE' finds two rows, one by its content
  // and one by its model, and offset 1 skips the newer. 'two' lies in space 2, hence 0.
  const page = async (search: string, offset = 0) => {
    const { total, data } = await history.getPage(1, { search, limit: 1, offset })
    return [total, ...contents(data)]
  }
  expect([await page(''), await page('THREE', 1), await page('über izmir'), await page('two')]).toEqual([
    [2, 'Über İzmir'],
    [2, 'three'],
    [1, 'Über İzmir'],
    [0],
  ])
  await history.clear()
  expect(await history.getAll()).toEqual([])
})

test('the first prompts are the default ones, once, and a reset that fails changes nothing', async () => {
  const defaults = [
    { name: 'As spoken', content: '' },
    { name: 'Answer', content: 'Answer it.', isInput: false },
  ]
  expect(await prompts.addFirstPrompts(defaults)).toMatchObject([
    { id: 1, name: 'As spoken', isInput: true },
    { id: 2, isInput: false },
  ])
  for (const { id } of await prompts.getAll()) await prompts.removeOne(id)
  // Removing the defaults does not make room for them again.
  expect(await prompts.addFirstPrompts(defaults)).toEqual([])

  await prompts.addOne({ name: 'Mine', content: 'Shorten it.' })
  // The last entry has no name, so the reset fails after two good ones, and 'Mine' must survive.
  await expect(prompts.resetDefaultPrompts([...defaults, {} as { name: string; content: string }])).rejects.toThrow()
  expect(await names()).toEqual(['Mine'])
  expect(await prompts.resetDefaultPrompts(defaults)).toMatchObject([{ id: 1 }, { id: 2 }])
  // Counts the raw rows: removed prompts are really gone after a reset, not just hidden.
  expect(sqlite.prepare('select count(*) as rows from dictation_prompt').get()).toEqual({ rows: 2 })
})
