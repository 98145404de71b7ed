/*
 * Chooses what the one floating button beside the transcript shows and does. The follow state goes
 * in, and one of a few fixed presentations comes out, with no state kept here.
 */
import { I18nKey } from '@shared/i18n/keys'
import { ArrowDown, ArrowUp, LocateFixed, type LucideIcon } from 'lucide-react'

export interface FollowState {
  mode: 'transcribing' | 'playing' | 'idle'
  isFollowing: boolean
  showScrollToBottom: boolean
  showLocateCurrentRow: boolean
  showScrollToTop: boolean
}

export interface AffixPresentation {
  action: 'scroll-bottom' | 'playing-follow' | 'locate-current-row' | 'scroll-top' | 'hidden'
  icon?: LucideIcon
  /**
   * Holds a translation key, not the text itself.
   */
  tooltip: string
  /** A pressed button only shows that the list follows: it is outlined, and ignores clicks. */
  isPressed?: boolean
}

const SCROLL_BOTTOM_PRESENTATION: AffixPresentation = {
  action: 'scroll-bottom',
  icon: ArrowDown,
  tooltip: I18nKey.common.scrollToDown,
}
const PLAYING_FOLLOW_ACTIVE_PRESENTATION: AffixPresentation = {
  action: 'playing-follow',
  icon: LocateFixed,
  tooltip: I18nKey.stream.autoScrollTip,
  isPressed: true,
}
const PLAYING_FOLLOW_RESUME_PRESENTATION: AffixPresentation = {
  action: 'playing-follow',
  icon: LocateFixed,
  tooltip: I18nKey.transcription.actions.locateThisRow,
}
/**
 * The spread comes first, so that the action below it replaces the copied one.
 */
const LOCATE_CURRENT_ROW_PRESENTATION: AffixPresentation = {
  ...PLAYING_FOLLOW_RESUME_PRESENTATION,
  action: 'locate-current-row',
}
const SCROLL_TOP_PRESENTATION: AffixPresentation = {
  action: 'scroll-top',
  icon: ArrowUp,
  tooltip: I18nKey.common.scrollToTop,
}
const HIDDEN_PRESENTATION: AffixPresentation = { action: 'hidden', tooltip: I18nKey.common.scrollToTop }

/**
 * The order decides when several flags are set. Scrolling to the bottom wins over all else, and
 * playing never reaches the last two checks: with playback not followed and `showScrollToTop` set,
 * the button offers to follow again, not the way up.
 */
export function resolveTranscriptionScrollAffixPresentation(state: FollowState): AffixPresentation {
  if (state.showScrollToBottom) return SCROLL_BOTTOM_PRESENTATION
  if (state.mode === 'playing') {
    return state.isFollowing ? PLAYING_FOLLOW_ACTIVE_PRESENTATION : PLAYING_FOLLOW_RESUME_PRESENTATION
  }
  if (state.showLocateCurrentRow) return LOCATE_CURRENT_ROW_PRESENTATION
  return state.showScrollToTop ? SCROLL_TOP_PRESENTATION : HIDDEN_PRESENTATION
}
