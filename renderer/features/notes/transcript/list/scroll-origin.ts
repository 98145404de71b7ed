import { type KeyboardEvent, type PointerEvent, type SyntheticEvent, useState } from 'react'

const PROGRAMMATIC_SCROLL_WINDOW_MS = 180
export const USER_SCROLL_INTENT_WINDOW_MS = 300

export const INTERACTIVE_SCROLL_INTENT_IGNORE_SELECTOR = [
  'button, a[href], input, textarea, select, option, label, summary',
  '[role="button"], [role="link"], [role="menuitem"], [role="checkbox"], [role="switch"]',
  '[contenteditable]:not([contenteditable="false"]), [data-scroll-intent="ignore"]',
].join(', ')

const SCROLL_KEYS = ['ArrowUp', 'ArrowDown', 'PageUp', 'PageDown', 'Home', 'End']

export function shouldTrackPointerScrollIntent(target: EventTarget | null): boolean {
  return !(target instanceof Element && target.closest(INTERACTIVE_SCROLL_INTENT_IGNORE_SELECTOR))
}

/** A scroll event does not say who caused it. This goes by who last did something that scrolls. */
export class ScrollOrigin {
  private ownUntil = 0
  private userUntil = 0

  /** To be spread on the list's outer element. */
  readonly intentHandlers = {
    onWheelCapture: () => this.noteUserIntent(),
    onPointerDownCapture: (event: SyntheticEvent) => this.notePress(event),
    // A drag of the scroll bar lasts longer than one press counts.
    onPointerMoveCapture: (event: PointerEvent) => event.buttons !== 0 && this.notePress(event),
    onTouchStartCapture: (event: SyntheticEvent) => this.notePress(event),
    onKeyDownCapture: (event: KeyboardEvent) => SCROLL_KEYS.includes(event.key) && this.notePress(event),
  }

  /** Comes before every scroll that the list starts itself. */
  markOwnScroll(): void {
    this.ownUntil = Date.now() + PROGRAMMATIC_SCROLL_WINDOW_MS
  }

  clearUserIntent(): void {
    this.userUntil = 0
  }

  classify() {
    const isUserInitiated = Date.now() < this.userUntil
    return { isUserInitiated, isProgrammatic: !isUserInitiated && Date.now() < this.ownUntil }
  }

  private notePress({ target }: SyntheticEvent): void {
    if (shouldTrackPointerScrollIntent(target)) this.noteUserIntent()
  }

  private noteUserIntent(): void {
    this.userUntil = Date.now() + USER_SCROLL_INTENT_WINDOW_MS
    this.ownUntil = 0
  }
}

export const useScrollOrigin = () => useState(() => new ScrollOrigin())[0]
