/*
 * Pins down how a folder's path, its name and its export path affect one another, through the pure
 * functions alone.
 */
import { expect, test } from 'vitest'
import { deriveWatchNameFromFolderPath, newFolderValues, withExportPath, withFolderPath } from './folder-values'

// A trailing separator leaves an empty last part, which is passed over. "/" has only empty parts,
// so the trimmed path itself is the answer.
test.each([
  ['/home/me/Calls//', 'Calls'],
  [' D:\\Talks\\2026\\ ', '2026'],
  ['D:\\', 'D:'],
  ['/', '/'],
  ['', ''],
])('the folder %s is called %s', (path, name) => {
  expect(deriveWatchNameFromFolderPath(path)).toBe(name)
})

test('another folder brings its name, unless the user has typed one', () => {
  const calls = newFolderValues('/in/Calls')
  expect(withFolderPath(calls, '/in/Talks').name).toBe('Talks')
  // A blank name counts as not typed.
  expect(withFolderPath({ ...calls, name: ' ' }, '/in/Talks').name).toBe('Talks')
  expect(withFolderPath({ ...calls, name: 'Mine' }, '/in/Talks')).toMatchObject({
    name: 'Mine',
    folderPath: '/in/Talks',
  })
})

test('whoever goes back to the watched folder has each export beside its source again', () => {
  const elsewhere = withExportPath(newFolderValues('/in/Calls'), '/out')
  expect([elsewhere, withExportPath(elsewhere, '/in/Calls')].map(({ exportPath }) => exportPath)).toEqual(['/out', ''])
})
