/**
 * Whether the focus has gone on to something else while a popup faded out. Base UI respects that, except where the
 * popup names its own `finalFocus`: it would then pull the focus out of the dialog that one of its entries opened.
 */
export function hasFocusMovedOn(): boolean {
  const focused = document.activeElement
  return Boolean(focused && focused !== document.body && !focused.closest('[data-closed]'))
}
