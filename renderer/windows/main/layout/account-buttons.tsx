/*
 * Draws the account and feedback buttons of the main window, and keeps the feedback summary
 * current while the user is signed in. The sign-in state steers both buttons: signed out, either
 * one starts the login, and signed in, they open the user dialog or the feedback centre. The
 * polling lives inside the same component, so a build without an account neither shows the buttons
 * nor asks for a summary.
 */
import { QmTooltipButton } from '@renderer/components/button/qm-tooltip-button'
import { CONFIG } from '@renderer/config/config'
import { useFeedbackStore, useFeedbackStoreActions } from '@renderer/features/account/feedback/feedback.store'
import { FeedbackCenterNavButton } from '@renderer/features/account/feedback/feedback-center-nav-button'
import { ipcAction } from '@renderer/ipc/action'
import { useUserInfoSelector } from '@renderer/store/user.store'
import { useWindowActionsSelector } from '@renderer/store/windows.store'
import { showFailure } from '@renderer/utils/show-failure'
import { I18nKey } from '@shared/i18n/keys'
import { UserRound, UserRoundCheck } from 'lucide-react'
import { useEffect } from 'react'

/**
 * Five minutes: 5 * 60,000 = 300,000 ms.
 */
const SUMMARY_POLL_MS = 5 * 60_000
const { loginNow, title } = I18nKey.user.userInfo

/** Keeps the mark for unread replies right. An open centre refreshes itself. */
function useFeedbackSummary(isLogin: boolean): void {
  const isCenterOpen = useFeedbackStore((store) => store.isCenterOpen)
  const { fetchSummary, reset } = useFeedbackStoreActions()
  // Also runs on mount when nobody is signed in, so a summary of an earlier user does not outlive
  // the login.
  useEffect(() => {
    if (!isLogin) reset()
  }, [isLogin, reset])
  // Fetches at once, then at the interval. Opening the centre ends the old timer, fetches once
  // more and sets no new one. Closing it fetches again and restarts the five minutes.
  useEffect(() => {
    if (!isLogin) return
    void fetchSummary()
    if (isCenterOpen) return
    const timer = setInterval(fetchSummary, SUMMARY_POLL_MS)
    // Without this, each change of login or centre state would leave another timer running.
    return () => clearInterval(timer)
  }, [isLogin, isCenterOpen, fetchSummary])
}

function Buttons() {
  const { isLogin } = useUserInfoSelector()
  const { setUserInfoModal } = useWindowActionsSelector()
  // May be absent, hence the optional reads below: the button then gets undefined for both the
  // mark and the count.
  const summary = useFeedbackStore((store) => store.summary)
  const { openCenter } = useFeedbackStoreActions()
  useFeedbackSummary(isLogin)
  const Icon = isLogin ? UserRoundCheck : UserRound
  const signIn = () => ipcAction.user.login().catch(showFailure)
  return (
    <>
      <QmTooltipButton
        size="icon"
        variant="ghost"
        side="right"
        tooltip={isLogin ? title : loginNow}
        className="size-10 rounded-lg text-muted-foreground"
        leftSection={<Icon size={20} />}
        onClick={() => (isLogin ? setUserInfoModal(true) : signIn())}
      />
      <FeedbackCenterNavButton
        hasUnread={summary?.hasUnread}
        unreadCount={summary?.unreadCount}
        className="size-10 rounded-lg text-muted-foreground"
        onClick={() => (isLogin ? openCenter({ loadThreads: true }) : signIn())}
      />
    </>
  )
}

/** Only a build with an account server has anything to sign in to, or anybody to write to. */
export const AccountButtons = () => CONFIG.hasAccount && <Buttons />
