/*
 * Checks the pure functions behind the file explorer: sorting, flattening, searching, relative
 * paths and the choice of one task for each file. A small set of made-up tasks is built into a
 * tree, and the resulting rows are reduced to short strings that show order and depth.
 */
import { WatchTaskStatus } from '@shared/types/record-status'
import type { WatchTaskBrief } from '@shared/types/watch'
import { expect, test } from 'vitest'
import {
  buildFileTree,
  filterTasks,
  flattenFiles,
  flattenTreeRows,
  getRelativePath,
  mergeTasks,
  type SortMode,
  sortFileTree,
} from './file-tree'

const { Completed, Pending } = WatchTaskStatus

/**
 * The number serves as id and as day of the month for both times, so it must be a single digit
 * from 1 to 9. Other values go in through fields.
 */
function task(path: string, created: number, fields: Partial<WatchTaskBrief> = {}): WatchTaskBrief {
  const time = `2026-01-0${created}T00:00:00Z`
  const filePath = `/in/${path}`
  const brief = { id: created, filePath, fileName: path.split('/').at(-1), createdAt: time, updatedAt: time }
  return { ...brief, status: Completed, ...fields } as WatchTaskBrief
}

/**
 * The two files at the top share day 2, which tests ties: the tree falls back to the name, the
 * list keeps the order given here.
 */
const FILES = [task('b.mp3', 2), task('old/a.mp3', 1), task('old/c.mp3', 4), task('new/d.mp3', 3), task('a.mp3', 2)]

test.each<[SortMode, string, string]>([
  ['newest', 'old c a new d a b', 'c d b a a'],
  ['oldest', 'old a c new d a b', 'a b a d c'],
  ['nameAsc', 'new d old a c a b', 'a a b c d'],
  ['nameDesc', 'old c a new d b a', 'd c b a a'],
])('the files by %s, in folders and as a list', (mode, inFolders, asList) => {
  // By newest, old comes before new because its file c is from day 4 and d from day 3.
  const tree = buildFileTree(FILES, '/in/')
  const names = (rows: { node: { name: string } }[]) => rows.map(({ node }) => node.name.replace('.mp3', '')).join(' ')
  expect(names(flattenTreeRows(sortFileTree(tree, mode), new Set(), true))).toBe(inFolders)
  expect(names(flattenFiles(tree, mode))).toBe(asList)
})

test('folders open one by one, and a search looks at names and paths', () => {
  const tree = buildFileTree(FILES, '/in')
  // The tree is unsorted here, so rows come in the order of the tasks. The folder new is closed,
  // which hides d.
  const rows = flattenTreeRows(tree, new Set(['/in/old']), false)
  expect(rows.map(({ node, depth }) => `${depth} ${node.relativePath}`)).toEqual([
    '1 b.mp3',
    '1 old',
    '2 old/a.mp3',
    '2 old/c.mp3',
    '1 new',
    '1 a.mp3',
  ])
  expect(filterTasks(FILES, 'old/').length).toBe(2)
})

// The third path starts with the same letters as the base but lies in another folder, so it comes
// back whole.
test.each([
  ['/in/a/b.mp3', '/in/', 'a/b.mp3'],
  ['C:\\in\\a\\b.mp3', 'C:\\in', 'a/b.mp3'],
  ['/inbox/b.mp3', '/in', '/inbox/b.mp3'],
  ['/a.mp3', '/', 'a.mp3'],
])('%s below %s', (path, base, relative) => {
  expect(getRelativePath(path, base)).toBe(relative)
})

test('of the tasks of one file, the latest tells most, and of two equals the one at work', () => {
  // Same path and time as the finished task, but another id and still pending. Against a finished
  // task from day 3 it loses, although it is at work.
  const again = task('a.mp3', 2, { id: 9, status: Pending })
  expect(mergeTasks([again], [task('a.mp3', 2)])).toEqual([again])
  expect(mergeTasks([again], [task('a.mp3', 3)])).toEqual([task('a.mp3', 3)])
})
