import { constants } from 'node:fs'
import { copyFile, link, lstat, realpath, writeFile } from 'node:fs/promises'
import { dirname } from 'node:path'
import { sha256OfFile, writeAside } from '@main/core/files'
import { isForeign, linkToOpen, openFile } from '@main/core/open-folder'
import { removeFile } from '@main/core/remove'
import { errorCode } from '@shared/log/errors'
import { Room } from '../download/room'

/**
 * Gives `target` the content of `source`, whole or not at all, so that the source may be deleted afterwards. When it
 * will be, and both lie on one volume, a second name for the same bytes spares copying gigabytes. Those of somebody
 * else are copied: that account could go on changing them.
 */
export async function checkedCopy(source: string, target: string, { mayShareBytes }: { mayShareBytes: boolean }) {
  const file = await openFile(source)
  // The very file that was opened, whatever others put in its place meanwhile.
  const original = process.platform === 'linux' ? linkToOpen(file) : source

  async function shareBytes(aside: string): Promise<boolean> {
    try {
      await link(await realpath(original), aside)
      const [made, wanted] = [await lstat(aside, { bigint: true }), await file.stat({ bigint: true })]
      if (made.ino === wanted.ino && made.dev === wanted.dev) return true
      await removeFile(aside)
    } catch {
      // Another volume, or one without hard links.
    }
    return false
  }

  try {
    await writeAside(target, async (aside) => {
      if (mayShareBytes && !isForeign(await file.stat()) && (await shareBytes(aside))) return
      await Room.for(dirname(target), (await file.stat()).size)
      await copyFile(original, aside, constants.COPYFILE_EXCL).catch((error) => {
        // A disk that gives all to another owner refuses us the rights of the file, but not its content.
        if (errorCode(error) !== 'EPERM') throw error
        return writeFile(aside, file.createReadStream({ start: 0, autoClose: false }), { flag: 'wx' })
      })
      const [before, after] = await Promise.all([sha256OfFile(original), sha256OfFile(aside)])
      if (before !== after) throw new Error(`The copy of ${source} differs from the original`)
    })
  } finally {
    await file.close()
  }
}
