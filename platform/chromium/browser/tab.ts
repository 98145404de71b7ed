import type { Protocol } from 'devtools-protocol'
import { Emitter } from '../../common/emitter'
import type { X11Window } from '../../linux/x11-window'
import type { Display } from '../../types/services'
import type { DevToolsSession } from './devtools'

/** What a new window's blank page sees. */
export interface Surroundings {
  display: Display
  /** How much higher the window is than its page. */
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

export type OpenTab = Tab & Surroundings

export interface TabEvents {
  crashed: [details: { reason: string; exitCode: number }]
  gone: []
}

/** One window of the browser, as the browser sees it. */
export class Tab extends Emitter<TabEvents> {
  /** The same window as the X server sees it, where there is one. */
  native?: X11Window
  isCrashed = false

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
  }

  /** Resolves when the blank page is in, so that scripts can be run. */
  async waitForBlankPage(): Promise<Surroundings> {
    const arrived = new Promise((resolve, reject) => {
      this.session.once('Page.frameNavigated', resolve)
      this.once('gone', () => reject(new Error('The window closed while it was opening')))
    })
    const isIn = async () => {
      await this.session.send('Page.enable')
      const { frameTree } = await this.session.send('Page.getFrameTree')
      if (!frameTree.frame.url.startsWith('http')) await arrived
    }
    await Promise.race([arrived, isIn()])
    return (await this.evaluate({ expression: LOOK_AROUND, returnByValue: true })).value
  }

  /** Runs a script beside the page's own, out of their reach, as if the user had asked for it. */
  async run<Result = void>(expression: string): Promise<Result> {
    const world = await this.session.send('Page.createIsolatedWorld', { frameId: this.targetId, worldName: 'shell' })
    const contextId = world.executionContextId
    return (await this.evaluate({ expression, contextId, userGesture: true, returnByValue: true })).value
  }

  async evaluate(request: Protocol.Runtime.EvaluateRequest): Promise<Protocol.Runtime.RemoteObject> {
    const { result, exceptionDetails } = await this.session.send('Runtime.evaluate', { awaitPromise: true, ...request })
    if (exceptionDetails) throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text)
    return result
  }
}
