/*
 * Carries out requests on windows that are named by id: bounds, stacking, title, opacity, mouse
 * handling and visibility. The commands run through withWindow, which looks the window up at the
 * time of the call, while the getters answer undefined or false for a missing one without logging.
 * The class has no fields of its own, so what is true of a window is asked of the window itself.
 * There are two ways to show and hide: toggleDisplayWindow goes through showWindow and hideWindow,
 * toggleWindowVisibility through reveal, which can leave the focus elsewhere.
 */
import { CONFIG } from '@main/core/config'
import { OBS_LOGGER } from '@main/core/logger'
import { app, type Bounds, type DesktopWindow } from '@platform'
import { WindowAnchor, Windows } from '@shared/types/windows'
import { getWindowInstance } from '../core/events/open-windows'
import { type AnimationOptions, animateWindow } from './animation'
import { calculateAnchoredBounds, positionWindowAtTop } from './placement'

const VERIFY_SHOWN_AFTER_MS = 100

function log(step: string, id: Windows, context?: object): void {
  OBS_LOGGER.info({ event: `window_manager.${step}`, context: { window: id, ...context } })
}

/** A missing window is logged and otherwise ignored: it may have closed while the request was on its way. */
function withWindow(id: Windows, purpose: string, work: (window: DesktopWindow) => void): void {
  const window = getWindowInstance(id)
  if (window) work(window)
  else OBS_LOGGER.error({ event: `window_manager.window-not-found-for-${purpose}`, context: { window: id } })
}

/** Geometry and visibility of the four windows. */
export class WindowManager {
  /** Answers as soon as the animation has begun. */
  animateWindowBounds(id: Windows, targetBounds: Partial<Bounds>, options?: AnimationOptions): void {
    withWindow(id, 'animate', (window) => {
      // The easing differs from animateWindow's own default, which is linear. A missing duration
      // is passed on as undefined and becomes 300 ms there.
      animateWindow(window, { targetBounds, duration: options?.duration, easing: options?.easing || 'easeInOutQuad' })
      log('animate-window-bounds', id, { targetBounds })
    })
  }

  setWindowBounds(id: Windows, bounds: Partial<Bounds>, options?: { anchor?: WindowAnchor }): void {
    withWindow(id, 'setbounds', (window) => {
      const anchor = options?.anchor ?? WindowAnchor.LeftTop
      // The top left corner needs no arithmetic, so the partial bounds go through as they are,
      // without rounding and without filling in the fields left out.
      if (anchor === WindowAnchor.LeftTop) {
        window.setBounds(bounds)
        return log('set-window-bounds', id, { bounds })
      }
      // Needs the present bounds, since the anchor point has to stay where it is: widening from
      // 400 to 600 around the centre moves x by (400 - 600) * 0.5 = -100.
      const calculatedBounds = calculateAnchoredBounds(window.getBounds(), bounds, anchor)
      window.setBounds(calculatedBounds)
      log('set-window-bounds-with-anchor', id, { calculatedBounds, anchor })
    })
  }

  setWindowSizeInstantly(id: Windows, size: Pick<Bounds, 'width' | 'height'>, anchor = WindowAnchor.LeftTop): void {
    withWindow(id, 'instant-resize', (window) => {
      // Width and height are picked out one by one, so a position that came along in `size` cannot
      // move the window.
      const newBounds = calculateAnchoredBounds(window.getBounds(), { width: size.width, height: size.height }, anchor)
      window.setBounds(newBounds)
      log('set-window-size-instantly', id, { newBounds, anchor })
    })
  }

  getWindowBounds(id: Windows): Bounds | undefined {
    return getWindowInstance(id)?.getBounds()
  }

  setAlwaysOnTop(isTop: boolean, id: Windows): void {
    withWindow(id, 'setalwayontop', (window) => {
      window.setAlwaysOnTop(isTop)
      log('set-window-always-on-top', id, { isTop })
    })
  }

  updateWindowTitle(title: string, id: Windows): void {
    withWindow(id, 'updatetitle', (window) => {
      window.setTitle(title)
      log('update-window-title', id, { title })
    })
  }

  setOpacity(id: Windows, opacity: number): void {
    withWindow(id, 'setopacity', (window) => {
      window.setOpacity(opacity)
      log('set-opacity', id, { opacity })
    })
  }

  /** With `forward` the page still sees the mouse move, and the window steps back behind the others. */
  setIgnoreMouseEvents(id: Windows, ignore: boolean, forward = false): void {
    withWindow(id, 'setignoremouseevents', (window) => {
      // Taking the mouse again also puts the window back on top, which undoes the step back below.
      // Ignoring without `forward` leaves the stacking alone.
      if (!ignore) window.setAlwaysOnTop(true)
      else if (forward) {
        window.setAlwaysOnTop(false)
        window.blur()
      }
      // Forwarding has a meaning only while events are ignored, so ignore = false with forward =
      // true still passes false.
      window.setIgnoreMouseEvents(ignore, { forward: ignore && forward })
      log('set-ignore-mouse-events', id, { ignore, forward })
    })
  }

  /** Note that false minimises; leaving `maximized` out switches between maximised and normal. */
  toggleMaximizedWindow(id: Windows, maximized?: boolean): void {
    withWindow(id, 'togglemaximized', (window) => {
      if (maximized === false) return window.minimize()
      if (maximized || !window.isMaximized()) window.maximize()
      else window.unmaximize()
      log('toggle-maximized-window', id)
    })
  }

  isWindowVisible(id: Windows): boolean {
    return getWindowInstance(id)?.isVisible() ?? false
  }

  showWindow(id: Windows): void {
    withWindow(id, 'show', (window) => {
      window.show()
      // A window can be minimised as well as hidden, as hideWindow leaves it outside macOS, and is
      // then brought back to its normal size.
      if (window.isMinimized()) window.restore()
      log('show-window', id)
    })
  }

  /** On macOS this hides the whole application. */
  hideWindow(id: Windows): void {
    withWindow(id, 'hide', (window) => {
      if (!CONFIG.isMac) window.minimize()
      window.hide()
      if (CONFIG.isMac) app.hide()
      log('hide-window', id)
    })
  }

  /** Answers the new visibility, or null when asked to switch a window that does not exist. */
  toggleDisplayWindow(id: Windows, show?: boolean): boolean | null {
    log('toggle-window', id, { show })
    // Null is for a switch without a direction. With an explicit `show` the wish itself is the
    // answer, even if withWindow finds no window and only logs that.
    if (typeof show !== 'boolean' && !getWindowInstance(id)) return null
    const shouldShow = typeof show === 'boolean' ? show : !this.isWindowVisible(id)
    if (shouldShow) this.showWindow(id)
    else this.hideWindow(id)
    return shouldShow
  }

  toggleWindowVisibility(id: Windows, show: boolean, shouldFocus = true): void {
    withWindow(id, 'togglevisibility', (window) => {
      // Returns before anything else is touched: a dictation window that is visible already is
      // neither moved nor raised nor blurred.
      if (show === window.isVisible()) return log('window-already-in-desired-state', id, { show })
      if (show) return reveal(id, window, shouldFocus)
      log('hiding-window', id)
      // Undone by reveal when the dictation window is shown again.
      window.setAlwaysOnTop(false)
      window.hide()
      log('hide-window-with-visibility-toggle', id)
    })
  }
}

function reveal(id: Windows, window: DesktopWindow, shouldFocus: boolean): void {
  const isDictation = id === Windows.DictationWindow
  log('showing-window', id, { shouldFocus })
  if (isDictation) {
    log('positioning-dictation-window-before-show', id)
    // Placed while still hidden, so that it does not appear at its old position and then jump.
    positionWindowAtTop(window)
    window.setAlwaysOnTop(true)
  }
  // Dictation types into the focused application, which must keep the focus throughout.
  if (isDictation && !shouldFocus) window.showInactive()
  else window.show()
  // Windows other than dictation came up through show(), which can give them the focus, so it is
  // given up again here.
  if (!shouldFocus) window.blur()
  log('show-window-with-visibility-toggle', id)

  // Only logs what the window reports a little later and corrects nothing. It may have been
  // destroyed within these 100 ms, hence the check before it is asked.
  setTimeout(() => {
    if (window.isDestroyed()) return
    const seen = { isVisible: window.isVisible(), bounds: window.getBounds(), isAlwaysOnTop: window.isAlwaysOnTop() }
    log('post-show-verification', id, { ...seen, shouldFocus, isDestroyed: false })
  }, VERIFY_SHOWN_AFTER_MS)
}

export const windowManager = new WindowManager()
