/** How a Wayland desktop lets programs dictate: it lends them keys, and a keyboard, once its user agrees. */
export interface DesktopConsent {
  /**
   * "settings": it lends no keys, but its own settings have shortcuts. "none": only programs that run through its X server
   * can be dictated into, as on X11.
   */
  way: 'portal' | 'settings' | 'none'
  /** Those that start a dictation, as soon as they are lent. */
  keys?: string
}
