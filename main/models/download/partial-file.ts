import { constants } from 'node:fs'
import { type FileHandle, open, rename, writeFile } from 'node:fs/promises'
import { sha256OfFile } from '@main/core/files'
import { usedBytes } from '@main/core/free-space'
import { readText } from '@main/core/open-folder'
import { removeFile } from '@main/core/remove'
import { holdsWebPage } from '@main/core/web-page'
import { DownloadErrorKind } from '@shared/types/download'
import { DownloadError } from './failures'

/** Which file the bytes on disk belong to. */
export interface Origin {
  url: string
  totalBytes?: number
  revision?: string
}

/** The unfinished download beside its final path, with a note of where its bytes came from. */
export class PartialFile {
  readonly path: string
  private readonly originPath: string

  constructor(private readonly finalPath: string) {
    this.path = `${finalPath}.part`
    this.originPath = `${finalPath}.part.json`
  }

  size(): Promise<number> {
    return usedBytes(this.path)
  }

  /** To go on with it, or to begin it. Where others may write as well, a link of theirs would lead to the user's files. */
  openToWrite({ appends }: { appends: boolean }): Promise<FileHandle> {
    const { O_WRONLY, O_APPEND, O_NOFOLLOW = 0, O_NONBLOCK = 0 } = constants
    return open(this.path, appends ? O_WRONLY | O_APPEND | O_NOFOLLOW | O_NONBLOCK : 'wx')
  }

  origin(): Promise<Origin | undefined> {
    return readText(this.originPath)
      .then(JSON.parse)
      .catch(() => undefined)
  }

  async noteOrigin(origin: Origin): Promise<void> {
    await removeFile(this.originPath)
    await writeFile(this.originPath, JSON.stringify(origin), { flag: 'wx' })
  }

  async discard(): Promise<void> {
    await Promise.allSettled([removeFile(this.path), removeFile(this.originPath)])
  }

  /** Gives the file its final name when it is what was expected, and deletes it when it is not. */
  async finalizePartFile(expected: { size?: number; sha256?: string }): Promise<void> {
    const fault = await this.findFault(expected.size, expected.sha256)
    if (!fault) await rename(this.path, this.finalPath)
    await this.discard()
    if (fault) throw new DownloadError(DownloadErrorKind.IntegrityFailed, fault)
  }

  private async findFault(expectedSize?: number, expectedHash?: string): Promise<string | undefined> {
    const size = await this.size()
    if (expectedSize && size !== expectedSize) return `File size mismatch: expected ${expectedSize}, got ${size}`
    if (size === 0) return 'The source sent an empty file'
    if (await holdsWebPage(this.path)) return 'The source sent a web page instead of the file'
    if (!expectedHash) return undefined
    const hash = await sha256OfFile(this.path)
    return hash === expectedHash.toLowerCase() ? undefined : `Hash mismatch: expected ${expectedHash}, got ${hash}`
  }
}
