import { toPageAddress } from '@shared/page-address'
import type { DesktopWindow } from '../../types/window'
import type { Tab } from '../browser/tab'

const LATE_QUESTION_MS = 1000
const ignore = () => {}

/** Lets no document of another origin load, and sends "quillmere://" addresses that nobody mapped to their place. */
export async function keepAtOrigin({ session }: Tab, origin: string): Promise<void> {
  session.on('Fetch.requestPaused', ({ requestId, request: { url }, resourceType }) => {
    if (url.startsWith(`${origin}/`)) return session.send('Fetch.continueRequest', { requestId }).catch(ignore)
    if (resourceType === 'Document') {
      return session.send('Fetch.failRequest', { requestId, errorReason: 'Aborted' }).catch(ignore)
    }
    const responseHeaders = [{ name: 'location', value: origin + toPageAddress(url) }]
    return session.send('Fetch.fulfillRequest', { requestId, responseCode: 307, responseHeaders }).catch(ignore)
  })
  await session.send('Fetch.enable', { patterns: [{ resourceType: 'Document' }, { urlPattern: 'quillmere://*' }] })
}

/**
 * Turns the user's closing of a window into its `close` event. The only veto that the browser knows is a page's
 * "leave this page?", so every page asks that, and the question is answered from here before anybody sees it.
 */
export async function askBeforeClosing({ session, targetId }: Tab, window: DesktopWindow): Promise<void> {
  /** The load that is about to replace the page. Changes of the route meanwhile do not touch it. */
  let coming: string | undefined
  session.on('Page.frameStartedNavigating', ({ frameId, loaderId, navigationType }) => {
    if (frameId === targetId && !/sameDocument/i.test(navigationType)) coming = loaderId
  })
  // This ends a load that was refused, but may also be late news of the one before.
  session.on('Page.frameStoppedLoading', ({ frameId }) => {
    const stopped = coming
    if (frameId !== targetId || !stopped) return
    setTimeout(() => {
      if (coming === stopped) coming = undefined
    }, LATE_QUESTION_MS)
  })
  session.on('Page.frameNavigated', ({ frame }) => {
    if (frame.id !== targetId) return
    coming = undefined
    allowQuestion(session)
  })
  session.on('Page.javascriptDialogOpening', async ({ type }) => {
    if (type !== 'beforeunload') return
    // With its developer tools open, a page is also asked when its window has closed already.
    const accept = coming !== undefined || window.isDestroyed()
    await session.send('Page.handleJavaScriptDialog', { accept }).catch(ignore)
    if (accept) return
    // Until the page has passed the refusal on, the browser takes a further closing for this one and drops it.
    await allowQuestion(session)
    // The question took the focus for an instant, and the desktop may have handed it on to another window.
    window.focus()
    window.close()
  })
  await session.send('Page.addScriptToEvaluateOnNewDocument', { source: ASK_UNLESS_NAVIGATING, worldName: 'shell' })
}

/** Only a page that the user has touched may ask, so this counts as a touch. Resolves when the page has had it. */
export async function allowQuestion(session: Tab['session']): Promise<void> {
  await session.send('Runtime.evaluate', { expression: '0', userGesture: true }).catch(ignore)
}

/** A reload that the page begins itself announces itself to the page only; its unloading follows at once. */
const ASK_UNLESS_NAVIGATING = `if (window === top) {
  let isNavigating = false
  navigation.addEventListener('navigate', ({ destination }) => {
    isNavigating = !destination.sameDocument
    setTimeout(() => { isNavigating = false }, 1000)
  })
  navigation.addEventListener('navigateerror', () => { isNavigating = false })
  addEventListener('beforeunload', (event) => isNavigating || event.preventDefault())
}`
