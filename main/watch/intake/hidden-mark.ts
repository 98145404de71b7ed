import { dirname } from 'node:path'
import { Command } from '@main/core/command'
import { isInside } from '@main/core/files'
import { OBS_LOGGER } from '@main/core/logger'
import { tryGetErrorMessage } from '@shared/log/errors'
import { isBelowDotName } from './file-kinds'

interface MarkReader {
  command: string
  args: string[]
  holdsMark(output: string): boolean
}

/** How each system tells of its hidden mark. Linux has none. */
export const MARK_READERS: Partial<Record<NodeJS.Platform, MarkReader>> = {
  darwin: { command: 'stat', args: ['-f', '%Sf'], holdsMark: (output) => output.split(/\s+/).includes('hidden') },
  // The columns of letters stand before the path, which can hold an "H" of its own.
  win32: {
    command: 'attrib',
    args: [],
    holdsMark: (output) => /^[A-Z ]*?H[A-Z ]*? (?=[A-Z]:\\|\\\\)/.test(output),
  },
}

/** By path; kept until the application ends. */
const knownMarks = new Map<string, boolean>()

/** Whether the path, or a folder between it and the watched one, has a dotted name or the system's hidden mark. */
export async function isHiddenPath(folder: string, path: string, platform = process.platform): Promise<boolean> {
  if (isBelowDotName(folder, path)) return true
  const reader = MARK_READERS[platform]
  if (!reader) return false
  for (let place = path; place !== folder && isInside(folder, place); place = dirname(place)) {
    const isMarked = knownMarks.get(place) ?? (await hasMark(reader, place))
    knownMarks.set(place, isMarked)
    if (isMarked) return true
  }
  return false
}

async function hasMark({ command, args, holdsMark }: MarkReader, path: string): Promise<boolean> {
  try {
    const run = await Command.shared.getProcessRunner('WATCH-HIDDEN', { ignoreError: true })
    return holdsMark((await run(command, [...args, path], { stdin: 'ignore' })).stdout)
  } catch (error) {
    const extra = { error: tryGetErrorMessage(error) }
    OBS_LOGGER.debug({ event: 'watch.hidden-mark', message: 'The hidden mark is unknown', context: { path }, extra })
    return false
  }
}
