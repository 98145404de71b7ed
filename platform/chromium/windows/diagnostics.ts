/*
 * Turns what the browser tells of a page into page events: whether it still answers, and what it
 * logs or throws. At most one ping is pending; later ticks only count.
 */
import type { Emitter } from '../../common/emitter'
import type { DesktopWindow, PageEvents } from '../../types/window'
import type { Tab } from '../browser/tab'

const PING_MS = 5000
/** Counted in pings and not by the clock, so that a machine waking from sleep does not look like a hanging page. */
const MOST_MISSED_PINGS = 3
const LEVELS: Record<string, number> = { warning: 2, error: 3 }

export function watchResponsiveness(tab: Tab, window: DesktopWindow, page: Emitter<PageEvents>): void {
  if (window.isDestroyed()) return
  let missed = 0
  const timer = setInterval(async () => {
    if (tab.isCrashed) return
    // The first tick sends the ping and makes this 1; ticks two to four raise it to 4, so
    // 'unresponsive' goes out once, 15 seconds after the ping.
    if (missed++ > 0) return missed === MOST_MISSED_PINGS + 1 && page.emit('unresponsive')
    // A ping that fails ends the wait just as an answer does.
    await tab.evaluate({ expression: '0' }).catch(() => {})
    if (missed > MOST_MISSED_PINGS) page.emit('responsive')
    missed = 0
  }, PING_MS)
  window.once('closed', () => clearInterval(timer))
}

export async function watchConsole({ session }: Tab, page: Emitter<PageEvents>): Promise<void> {
  session.on('Runtime.consoleAPICalled', ({ type, args, stackTrace }) => {
    const level = LEVELS[type]
    if (!level) return
    const { lineNumber = 0, url = '' } = stackTrace?.callFrames[0] ?? {}
    const message = args.map(({ value, description }) => description ?? String(value)).join(' ')
    // The protocol counts lines from zero.
    page.emit('console-message', { level, message, line: lineNumber + 1, sourceId: url })
  })
  session.on('Runtime.exceptionThrown', ({ exceptionDetails: { exception, text, lineNumber, url = '' } }) => {
    const message = exception?.description ?? text
    page.emit('console-message', { level: 3, message, line: lineNumber + 1, sourceId: url })
  })
  // Comes after both handlers, so that nothing reported upon enabling is missed.
  await session.send('Runtime.enable')
}
