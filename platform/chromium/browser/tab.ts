import type { Protocol } from 'devtools-protocol'
import { Emitter } from '../../common/emitter'
import type { X11Window } from '../../linux/x11-window'
import type { Display } from '../../types/services'
import type { DevToolsSession } from './devtools'

/** What a window's page sees. */
export interface Surroundings {
  display: Omit<Display, 'id'>
  /** How much higher a new window is than its empty page. */
  extraHeight: number
}

const LOOK_AROUND = `({
  display: {
    bounds: { x: 0, y: 0, width: screen.width, height: screen.height },
    workArea: { x: screen.availLeft, y: screen.availTop, width: screen.availWidth, height: screen.availHeight },
    scaleFactor: devicePixelRatio,
  },
  extraHeight: Math.max(outerHeight - innerHeight, 0),
})`

export interface TabEvents {
  crashed: [details: { reason: string; exitCode: number }]
  gone: []
}

/** One window of the browser, as the browser sees it. */
export class Tab extends Emitter<TabEvents> {
  /** The same window as the X server sees it, where there is one. */
  native?: X11Window
  isCrashed = false
  /** Asked at once: the window's own page is about to take the empty one's place. */
  readonly surroundings: Promise<Surroundings>

  constructor(
    /** Also the id of the tab's main frame. */
    readonly targetId: string,
    readonly session: DevToolsSession,
    readonly browser: DevToolsSession,
  ) {
    super()
    session.on('Inspector.targetReloadedAfterCrash', () => {
      this.isCrashed = false
    })
    session.send('Page.enable').catch(() => {})
    this.surroundings = this.evaluate({ expression: LOOK_AROUND, returnByValue: true }).then(({ value }) => value)
    this.surroundings.catch(() => {})
  }

  /** Runs a script beside the page's own, out of their reach, as if the user had asked for it. */
  async run<Result = void>(expression: string): Promise<Result> {
    const world = await this.session.send('Page.createIsolatedWorld', { frameId: this.targetId, worldName: 'shell' })
    const contextId = world.executionContextId
    return (await this.evaluate({ expression, contextId, userGesture: true, returnByValue: true })).value
  }

  async lookAround(): Promise<Surroundings['display']> {
    const { display } = await this.run<Surroundings>(LOOK_AROUND)
    return this.native ? await this.native.correctSize(display) : display
  }

  async evaluate(request: Protocol.Runtime.EvaluateRequest): Promise<Protocol.Runtime.RemoteObject> {
    const { result, exceptionDetails } = await this.session.send('Runtime.evaluate', { awaitPromise: true, ...request })
    if (exceptionDetails) throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text)
    return result
  }
}
