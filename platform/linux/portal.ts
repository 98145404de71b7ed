import { randomUUID } from 'node:crypto'
import { fileURLToPath } from 'node:url'
import type { HostLog } from '../common/app-events'
import type { FileFilter } from '../types/dialog'
import { type Bus, variant } from './bus'

const CHOOSER = {
  destination: 'org.freedesktop.portal.Desktop',
  path: '/org/freedesktop/portal/desktop',
  interface: 'org.freedesktop.portal.FileChooser',
}
const CHOSEN = 0
const FAILED = 2
/** Some portals report Escape as a failure. One that fails this soon has shown nothing. */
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

type Response = [code: number, results: { uris?: string[] }]

/** The desktop's own file chooser. */
export class FilePortal {
  constructor(
    private readonly bus: Bus,
    private readonly log: HostLog,
  ) {}

  /** An empty list when the user cancels; undefined when the desktop has no chooser that works. */
  async choose(request: PortalRequest): Promise<string[] | undefined> {
    try {
      const startedAt = Date.now()
      const [code, { uris = [] }] = await this.ask(request)
      if (code === FAILED && Date.now() - startedAt < TOO_SOON_MS) throw new Error('The portal has no file chooser')
      return code === CHOSEN ? uris.map((uri) => fileURLToPath(uri)) : []
    } catch (error) {
      this.log.logAbsence('portal', 'The desktop offers no file chooser, so the built-in one is used', error)
      return undefined
    }
  }

  private async ask(request: PortalRequest): Promise<Response> {
    const { bus } = this
    const token = `quillmere${randomUUID().replaceAll('-', '')}`
    // The answer comes as a signal on a path that is known beforehand, so that it cannot be missed.
    const caller = (await bus.connect()).name?.slice(1).replaceAll('.', '_')
    const handle = {
      ...CHOOSER,
      interface: 'org.freedesktop.portal.Request',
      path: `${CHOOSER.path}/request/${caller}/${token}`,
    }
    const subscriptions: Promise<() => void>[] = []
    try {
      return await new Promise<Response>((resolve, reject) => {
        subscriptions.push(
          bus.onSignal<Response>(handle, 'Response', (...response) => resolve(response)),
          bus.onOwnerChanged(CHOOSER.destination, (isThere) => isThere || reject(new Error('The portal has ended'))),
        )
        const method = request.mode === 'save' ? 'SaveFile' : 'OpenFile'
        const parent = request.parentId ? `x11:${request.parentId.toString(16)}` : ''
        Promise.all(subscriptions)
          .then(() => bus.call(CHOOSER, method, 'ssa{sv}', parent, request.title, portalOptions(request, token)))
          .catch(reject)
      })
    } finally {
      for (const subscription of subscriptions) subscription.then((end) => end()).catch(() => {})
    }
  }
}

function portalOptions({ mode, isMultiple, folder, name, filters }: PortalRequest, token: string) {
  const anyCase = (ending: string) => ending.replace(/[a-z]/gi, (c) => `[${c.toLowerCase()}${c.toUpperCase()}]`)
  const patterns = filters.map((filter) => [
    filter.name,
    filter.extensions.map((ending) => [0, ending === '*' ? '*' : `*.${anyCase(ending)}`]),
  ])
  return Object.entries({
    handle_token: variant('s', token),
    current_folder: variant('ay', Buffer.from(`${folder}\0`)),
    ...(mode === 'save'
      ? { current_name: variant('s', name) }
      : { multiple: variant('b', isMultiple), directory: variant('b', mode === 'folder') }),
    ...(mode !== 'folder' && patterns.length > 0 && { filters: variant('a(sa(us))', patterns) }),
  })
}
