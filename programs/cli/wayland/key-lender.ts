import type { ShortcutFileEntry } from '@shared/dictation/helper-protocol'

/** Whoever hears keys for us on a Wayland desktop. */
export interface KeyLender {
  /**
   * In place of those before. Answers the combinations by their shortcuts' ids, without what the user gave no keys.
   * `names` are for that user, by the same ids.
   */
  bind(entries: readonly ShortcutFileEntry[], names: Record<string, string>): Promise<Map<string, string>>
  unbind(): void
  isHeld(): boolean
  /** When the last of them was let go. */
  readonly releasedAt: number
}
