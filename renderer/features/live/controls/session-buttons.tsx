import { QmButton } from '@renderer/components/button/qm-button'
import { useInheritedFocus } from '@renderer/features/recording/views/use-inherited-focus'
import { I18nKey } from '@shared/i18n/keys'
import { RunningStatus } from '@shared/types/enums'
import type { PageSession } from '../session/page-session'

const texts = I18nKey.common

interface SessionButtonsProps {
  session: PageSession
  status: RunningStatus
  isStopping: boolean
}

/** What can be done with a session that is live. */
export function SessionButtons({ session, status, isStopping }: SessionButtonsProps) {
  const isPaused = status === RunningStatus.Paused
  const pauseButton = useInheritedFocus()
  return (
    <>
      <QmButton
        ref={pauseButton}
        size="md"
        variant="outline"
        label={isPaused ? texts.continue : texts.pause}
        disabled={isStopping}
        data-testid="live-pause"
        ignoresDoubleClick
        // Without its promise, for which the button would wait: a pause ends only when all that was said is text, and
        // whoever goes on before is heard at once.
        onClick={() => void (isPaused ? session.resume() : session.pause())}
      />
      <QmButton
        size="md"
        variant="destructive"
        label={texts.stop}
        loading={isStopping}
        data-testid="live-stop"
        onClick={() => session.stop()}
      />
    </>
  )
}
