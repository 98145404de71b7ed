import { realpath, stat } from 'node:fs/promises'
import { extname } from 'node:path'
import { MEDIA_EXTENSIONS } from '@shared/constants/media-extensions'
import { CaptionFormatExtensionMap } from '@shared/export/formats'

const DOCUMENTS = [...Object.values(CaptionFormatExtensionMap), 'log', 'pdf', 'png', 'jpg', 'jpeg', 'gif', 'webp']
const OPENABLE = new Set<string>([...MEDIA_EXTENSIONS.audio, ...MEDIA_EXTENSIONS.video, ...DOCUMENTS])

/** To macOS these folders are programs. */
const BUNDLE = /^(app|action|workflow|pkg|mpkg|prefpane|saver|service|scptd)$/

/** Folders, media and documents. No list of what is a program could be complete, so everything else is refused. */
export async function isSafeToOpen(path: string): Promise<boolean> {
  const real = await realpath(path)
  const extension = extname(real).slice(1).toLowerCase()
  return (await stat(real)).isDirectory() ? !BUNDLE.test(extension) : OPENABLE.has(extension)
}
