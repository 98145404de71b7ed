/*
 * Lets the user choose files through the desktop portal and answers plain paths. `choose`
 * translates the request into the portal's options, waits for the answer and tells a cancelled
 * dialog from a missing chooser, so that a caller knows when to fall back on another one.
 */
import { fileURLToPath } from 'node:url'
import type { HostLog } from '../common/app-events'
import type { FileFilter } from '../types/dialog'
import { type Bus, variant } from './bus'
import { ANSWER, Portal, type PortalOptions } from './portal'

/** One that fails this soon has shown nothing. */
const TOO_SOON_MS = 1000

export interface PortalRequest {
  mode: 'file' | 'folder' | 'save'
  isMultiple: boolean
  title: string
  folder: string
  name: string
  filters: FileFilter[]
  /** The X window to attach the dialog to. */
  parentId?: number
}

/** The desktop's own file chooser. */
export class FilePortal {
  private readonly portal: Portal

  constructor(
    bus: Bus,
    private readonly log: HostLog,
  ) {
    this.portal = new Portal(bus, 'FileChooser')
  }

  /** An empty list when the user cancels; undefined when the desktop has no chooser that works. */
  async choose(request: PortalRequest): Promise<string[] | undefined> {
    try {
      const startedAt = Date.now()
      const method = request.mode === 'save' ? 'SaveFile' : 'OpenFile'
      // The portal wants the window's number in hexadecimal: 4660 becomes `x11:1234`.
      const parent = request.parentId ? `x11:${request.parentId.toString(16)}` : ''
      const question = [parent, request.title]
      const answer = this.portal.ask<{ uris: string[] }>(method, 'ss', question, portalOptions(request))
      const [code, { uris = [] }] = await answer
      // A later failure counts as a cancel and gives an empty list, since some portals report
      // Escape that way.
      if (code === ANSWER.failed && Date.now() - startedAt < TOO_SOON_MS)
        throw new Error('The portal has no file chooser')
      return code === ANSWER.granted ? uris.map((uri) => fileURLToPath(uri)) : []
    } catch (error) {
      this.log.logAbsence('portal', 'The desktop offers no file chooser, so the built-in one is used', error)
      return undefined
    }
  }
}

function portalOptions({ mode, isMultiple, folder, name, filters }: PortalRequest): PortalOptions {
  // Portal patterns heed case, so `pdf` becomes `[pP][dD][fF]`.
  const anyCase = (ending: string) => ending.replace(/[a-z]/gi, (c) => `[${c.toLowerCase()}${c.toUpperCase()}]`)
  // The 0 marks a glob pattern, as opposed to a MIME type.
  const patterns = filters.map((filter) => [
    filter.name,
    filter.extensions.map((ending) => [0, ending === '*' ? '*' : `*.${anyCase(ending)}`]),
  ])
  // The folder travels as bytes ending in a zero byte, since a path need not be valid UTF-8.
  // Filters are left out when a folder is chosen.
  return {
    current_folder: variant('ay', Buffer.from(`${folder}\0`)),
    ...(mode === 'save'
      ? { current_name: variant('s', name) }
      : { multiple: variant('b', isMultiple), directory: variant('b', mode === 'folder') }),
    ...(mode !== 'folder' && patterns.length > 0 && { filters: variant('a(sa(us))', patterns) }),
  }
}
