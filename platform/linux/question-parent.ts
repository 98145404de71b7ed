import { XServer } from './x11-server'

/**
 * Our window in which somebody works, as portals call it; empty for none. The desktop keeps its question above that, and takes
 * no click there until it is answered. Else the question may come up behind it.
 */
export async function findQuestionParent(): Promise<string> {
  const x = await XServer.connect().catch(() => undefined)
  const [id = 0] = (await x?.readNumbers(x.root, '_NET_ACTIVE_WINDOW')) ?? []
  const isOurs = /^quillmere/.test(String(await x?.read(id, 'WM_CLASS')))
  x?.close()
  return isOurs ? `x11:${id.toString(16)}` : ''
}
