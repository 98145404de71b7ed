/*
 * Checks which transcripts count as the last trace of a recording when a watched folder is
 * deleted, and that these become notes. It builds one task per way in which a file can change,
 * then compares the counted losses with the notes that the deletion leaves.
 */
import { appendFileSync, existsSync, rmSync, utimesSync, writeFileSync } from 'node:fs'
import { formerContentOf, readMarks } from '@main/core/same-file'
import { mediaAction } from '@main/library/media.action'
import { fieldsOf } from '@main/watch/intake/known-files'
import { watchTaskDb } from '@main/watch/tables/watch-task-db'
import { watchAction as action } from '@main/watch/watch.action'
import { WatchTaskStatus } from '@shared/types/record-status'
import { expect, test, vi } from 'vitest'
import { seedMedia, seedRun, segmentsOf } from '../../../tests/support/library'
import { folderOf, put, startWatching, watch } from '../../../tests/support/watched-folders'

vi.mock('@platform', () => import('@platform/testing'))

startWatching()

test('words whose recording was overwritten are among the last ones, and are kept apart from the next recording', async () => {
  const { id: watchConfigId } = await watch('recorder')
  // Paused first, so that the tasks are those created by hand below and not ones the watcher
  // finds.
  await action.configPause(watchConfigId)
  const pathOf = (name: string) => folderOf(`recorder/${name}`)
  for (const fileName of ['same', 'touched', 'longer', 'noted', 'next', 'next and gone'].map((name) => `${name}.mp3`)) {
    put('recorder', fileName)
    const filePath = pathOf(fileName)
    const file = fieldsOf({ path: filePath, ...(await readMarks(filePath))! })
    const fileHash = await formerContentOf(filePath, file.fileSize)
    const former = { fileHash, fileOrigin: null, fileModifiedAt: null, fileHome: null }
    const words = { status: WatchTaskStatus.Completed, transcripts: segmentsOf(`the first ${fileName}`) }
    // `former` follows `file`, so its content hash replaces the one from `fieldsOf`, for
    // touched.mp3 alone.
    watchTaskDb.create({ watchConfigId, ...file, ...(fileName === 'touched.mp3' && former), ...words })
  }
  // `utimesSync` takes seconds, hence the division; 86,400 seconds are one day.
  const tomorrow = Date.now() / 1000 + 86_400
  utimesSync(pathOf('touched.mp3'), tomorrow, tomorrow)
  // The old bytes still open the file, unlike in the three files overwritten below.
  appendFileSync(pathOf('longer.mp3'), ' and more')
  for (const fileName of ['noted.mp3', 'next.mp3', 'next and gone.mp3']) {
    const filePath = pathOf(fileName)
    writeFileSync(filePath, 'another recording, which is longer than the first')
    const { id: mediaId } = seedMedia({ name: `Note of ${fileName}`, filePath, spaceId: 1 })
    // For noted.mp3 the note has the task's very words, which saves them. The other two notes have
    // the words of the next recording, which do not count for the first.
    seedRun({ mediaId, transcripts: segmentsOf(fileName === 'noted.mp3' ? 'the first noted.mp3' : 'the second') })
  }
  // A task for the second recording, whose file then goes as well. Its words are in the seeded
  // note, so it is no loss.
  const later = { filePath: pathOf('next and gone.mp3'), fileName: 'next and gone.mp3', fileHash: '' }
  watchTaskDb.create({
    watchConfigId,
    ...later,
    status: WatchTaskStatus.Completed,
    transcripts: segmentsOf('the second'),
  })
  rmSync(later.filePath)

  // Seven are the six tasks of the loop and the later one. Two are the first words of next.mp3 and
  // of next and gone.mp3.
  expect(await action.getLosses({ watchConfigId })).toMatchObject({ transcripts: 7, lastWords: 2 })
  expect(await action.configDelete(watchConfigId, true)).toMatchObject({ type: 'success' })
  const notes = (await mediaAction.getAll(1)).filter(({ name }) => !name.startsWith('Note of'))
  expect(notes.map(({ name, currentRunHistory }) => [name, currentRunHistory?.transcripts[0]?.text]).sort()).toEqual([
    ['next and gone.mp3', 'the first next and gone.mp3'],
    ['next.mp3', 'the first next.mp3'],
  ])
  // next.mp3 still exists but holds the second recording, so the kept note must not point to it.
  expect(notes.filter(({ filePath }) => existsSync(filePath))).toEqual([])
})
