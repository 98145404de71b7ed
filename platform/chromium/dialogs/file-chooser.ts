import { readdir, stat } from 'node:fs/promises'
import { homedir } from 'node:os'
import path from 'node:path'
import { withDeadline } from '../../common/deadline'
import type { FileFilter } from '../../types/dialog'
import type { FileChooserView, Listing, Verdict } from './requests'

const inspect = (file: string) => stat(file).catch(() => undefined)
const isFolder = async (file: string) => (await inspect(file))?.isDirectory() === true

/** A name in the folder, or a whole path as somebody typed it. */
export const resolveTyped = (folder: string, name: string) => path.resolve(folder, name.replace(/^~(?=$|\/)/, homedir))

/** A disk that sleeps takes so long to wake. */
const PATIENCE_MS = 10_000
const answers = new Map<string, Promise<boolean>>()

/** A disk that hangs is not asked again: each question keeps one of the few threads that read all files. */
function canOpen(folder: string): Promise<boolean> {
  const asked = answers.get(folder)
  if (asked) return asked
  const found = isFolder(folder).finally(() => answers.delete(folder))
  const answer = withDeadline(found, PATIENCE_MS, 'No answer').catch(() => false)
  answers.set(folder, answer)
  return answer
}

/** Where a chooser opens, and with which name filled in. Without a folder of its own it goes on in the last one. */
export async function startingPoint(defaultPath = '', lastFolder = ''): Promise<{ folder: string; name: string }> {
  const goOn = async () => ((await canOpen(lastFolder)) ? lastFolder : homedir())
  // The last folder often lies on the same disk, and is only asked where it matters.
  const start = /^(~?\/|~$)/.test(defaultPath) ? homedir() : await goOn()
  const whole = resolveTyped(start, defaultPath)
  if (whole === start || (await canOpen(whole))) return { folder: whole, name: '' }
  const name = path.basename(whole)
  if (answers.has(whole)) return { folder: homedir(), name }
  const folder = path.dirname(whole)
  return { folder: (await canOpen(folder)) ? folder : await goOn(), name }
}

export async function listFolder(folder: string, mode: FileChooserView['mode'], filter?: FileFilter): Promise<Listing> {
  const passes = (name: string) =>
    !filter ||
    filter.extensions.some((ending) => ending === '*' || name.toLowerCase().endsWith(`.${ending.toLowerCase()}`))
  const shown = (await readdir(folder)).filter((name) => !name.startsWith('.'))
  const entries = await Promise.all(
    shown.map(async (name) => {
      // Nothing is known of what a broken link leads to.
      const found = await inspect(path.join(folder, name))
      return { name, isFolder: found?.isDirectory() === true, bytes: found?.size, modifiedAt: found?.mtimeMs }
    }),
  )
  const byName = new Intl.Collator(undefined, { numeric: true }).compare
  return {
    folder,
    entries: entries
      .filter((entry) => entry.isFolder || (mode !== 'folder' && passes(entry.name)))
      .sort((a, b) => Number(b.isFolder) - Number(a.isFolder) || byName(a.name, b.name)),
  }
}

/** What comes of pressing the chooser's main button with these names selected or typed. */
export async function judge(mode: FileChooserView['mode'], paths: string[], mayReplace: boolean): Promise<Verdict> {
  const found = await Promise.all(paths.map(inspect))
  const [first = ''] = paths
  const notFound: Verdict = { type: 'refused', reason: 'notFound' }
  if (mode === 'folder') return found.every((entry) => entry?.isDirectory()) ? { type: 'chosen', paths } : notFound
  if (paths.length === 1 && found[0]?.isDirectory()) return { type: 'enter', folder: first }
  if (mode === 'file') {
    const files = paths.filter((_, index) => found[index]?.isFile())
    return files.length > 0 ? { type: 'chosen', paths: files } : notFound
  }
  if (!(await isFolder(path.dirname(first)))) return notFound
  return found[0] && !mayReplace ? { type: 'refused', reason: 'replaceQuestion' } : { type: 'chosen', paths: [first] }
}
