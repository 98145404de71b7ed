import { XServer } from './x11-server'

/**
 * The X window in which somebody works, as portals call it; empty for none. The desktop keeps its question above that, and
 * else the question may come up behind it.
 */
export async function findQuestionParent(): Promise<string> {
  const x = await XServer.connect().catch(() => undefined)
  const [id] = (await x?.readNumbers(x.root, '_NET_ACTIVE_WINDOW').catch(() => [])) ?? []
  x?.close()
  return id ? `x11:${id.toString(16)}` : ''
}
