/*
 * Wraps the transcript list and ties it to the floating button. The list reports its scrolling and
 * the visibility of its highlight to the follow hook, whose state decides the button's look. A
 * click changes that state and then tells the list by a global event where to go.
 */
import { QmTooltipButton } from '@renderer/components/button/qm-tooltip-button'
import { Affix } from '@renderer/components/layout/affix'
import { GlobalEvent, TranscriptionEvent } from '@renderer/utils/global-event'
import { type ReactNode, useEffect } from 'react'
import type { FollowProps } from '../list/list-types'
import { resolveTranscriptionScrollAffixPresentation } from './affix-presentation'
import { useTranscriptionAutoFollow } from './use-transcription-auto-follow'

/** Owns the follow state of its child's list, and the floating button that leads back to where things happen. */
export function TranscriptionScrollAffix({ children }: { children: (follow: FollowProps) => ReactNode }) {
  const { state, resumeAutoFollow, onScroll, onHighlightVisibilityChange } = useTranscriptionAutoFollow()
  const { action, icon: Icon, tooltip, isPressed } = resolveTranscriptionScrollAffixPresentation(state)
  // A hidden button stays mounted and is only styled away, so it is also made inert and hidden
  // from screen readers.
  const isHidden = action === 'hidden'
  // What `addListener` returns serves as the effect's cleanup.
  useEffect(
    () => GlobalEvent.instance.addListener(TranscriptionEvent.ResumeAutoFollow, resumeAutoFollow),
    [resumeAutoFollow],
  )

  function handleClick() {
    if (isHidden || isPressed) return
    if (action === 'scroll-top') {
      // Reported as the program's own scroll, before the event sets the list moving.
      onScroll({ scrollTop: 0, isAtBottom: false, isProgrammatic: true })
      void GlobalEvent.instance.emit(TranscriptionEvent.ScrollToTop)
      return
    }
    // Following is resumed before the list is told to move. Both "playing-follow" and
    // "locate-current-row" end in `PlayingLocate`.
    resumeAutoFollow()
    const command = action === 'scroll-bottom' ? TranscriptionEvent.ScrollToBottom : TranscriptionEvent.PlayingLocate
    void GlobalEvent.instance.emit(command)
  }

  return (
    <div className="relative flex size-full min-h-0 min-w-0 flex-col overflow-hidden">
      {children({ autoFollowEnabled: state.isFollowing, onScroll, onHighlightVisibilityChange })}
      <Affix offset={10} zIndex={20} inert={isHidden} aria-hidden={isHidden} className="flex">
        <QmTooltipButton
          size="icon"
          variant={isPressed ? 'outline' : 'default'}
          aria-pressed={isPressed}
          tooltip={tooltip}
          leftSection={Icon && <Icon size={18} />}
          className={isHidden ? 'translate-y-2 opacity-0 shadow-none' : 'shadow-md'}
          onClick={handleClick}
        />
      </Affix>
    </div>
  )
}
