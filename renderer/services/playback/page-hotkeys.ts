const KEY_TAKERS = [
  '.plyr, audio, video, button, a[href], input, textarea, select, summary',
  '[contenteditable=""], [contenteditable="true"]',
  '[role="button"], [role="link"], [role="slider"], [role="textbox"]',
  '[role="checkbox"], [role="radio"], [role="switch"]',
  '[role="dialog"], [role="alertdialog"], [role="menu"], [role="separator"]',
].join(', ')

/** A key press is a playback shortcut of the page unless it happened in a control that has its own use for keys. */
export function shouldHandlePlaybackPageHotkey(target: EventTarget | null): boolean {
  return !(target instanceof Element && target.closest(KEY_TAKERS))
}
