import { copyFile, link, realpath } from 'node:fs/promises'
import { sha256OfFile, writeAside } from '@main/core/files'

/**
 * Gives `target` the content of `source`, whole or not at all, so that the source may be deleted afterwards. When it
 * will be, and both lie on one volume, a second name for the same bytes spares copying gigabytes.
 */
export function checkedCopy(source: string, target: string, { mayShareBytes }: { mayShareBytes: boolean }) {
  return writeAside(target, async (aside) => {
    const isShared =
      mayShareBytes &&
      (await link(await realpath(source), aside).then(
        () => true,
        () => false,
      ))
    if (isShared) return
    await copyFile(source, aside)
    const [original, copy] = await Promise.all([sha256OfFile(source), sha256OfFile(aside)])
    if (original !== copy) throw new Error(`The copy of ${source} differs from the original`)
  })
}
