/*
 * Shows the signed-in user's e-mail in a dialog that offers to sign out, and turns account
 * messages from the main process into store updates and notifications. The two halves meet through
 * those messages: `logOut` asks for confirmation, requests the sign-out and closes the dialog,
 * while the stored user is cleared and success is announced when `UserLogout` arrives. Whether the
 * dialog is open and who is signed in are read from shared stores, so other code can change both.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { useConfirm } from '@renderer/components/dialog/alert-dialog-provider'
import { QmModal } from '@renderer/components/dialog/qm-modal'
import { useNotification } from '@renderer/components/notification/use-notification'
import { useI18n } from '@renderer/components/text/use-i18n'
import { CONFIG } from '@renderer/config/config'
import { ipcAction } from '@renderer/ipc/action'
import { useListenManyIPC } from '@renderer/ipc/listen'
import { OBS_LOGGER } from '@renderer/services/log'
import { useUserActionsSelector, useUserInfoSelector } from '@renderer/store/user.store'
import { useWindowActionsSelector, useWindowsStore } from '@renderer/store/windows.store'
import { sendError, sendSuccess } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'
import { IpcMainSendType } from '@shared/types/ipc'
import { ExternalLink, LogOut, UserRound } from 'lucide-react'

const texts = I18nKey.user.userInfo

/**
 * The leading slash makes the path absolute, so a base address that ends in `/en` still gives
 * `/user` and not `/en/user`.
 */
const getUserCenterUrl = () => new URL('/user', CONFIG.websiteUrl).href

/** Tells the user how a sign-in or sign-out went, wherever it was begun. */
function useAccountEvents(): void {
  const { refresh, clear } = useUserActionsSelector()
  const signIn = useNotification(I18nKey.notification.login)
  useListenManyIPC(() => ({
    [IpcMainSendType.UserLoginStart]() {
      OBS_LOGGER.info({ event: 'user.login.start', message: 'User login started' })
      signIn.sendStartMessage()
    },
    async [IpcMainSendType.UserLoginSuccess]() {
      OBS_LOGGER.info({ event: 'user.login.success', message: 'User login succeeded' })
      // The user's data is fetched before success is announced, so the page is up to date by then.
      // A failed fetch is swallowed, because the sign-in itself has still succeeded.
      await refresh().catch(() => {})
      signIn.sendSuccessMessage()
    },
    [IpcMainSendType.UserLoginFailed]() {
      // A refused sign-in has also ended an earlier one.
      void refresh().catch(() => {})
      signIn.sendFailedMessage()
    },
    [IpcMainSendType.UserLogout]() {
      OBS_LOGGER.info({ event: 'user.logout', message: 'User logged out' })
      // Clearing here and not in `logOut` also covers a sign-out that was begun elsewhere.
      clear()
      sendSuccess(I18nKey.success.logoutSuccess, { variant: 'hud' })
    },
  }))
}

/** Stays mounted, because it also hears the account's events. */
export function UserInfoModal() {
  const t = useI18n()
  const confirm = useConfirm()
  const { isLogin, email } = useUserInfoSelector()
  const opened = useWindowsStore((store) => store.userInfoModal)
  const { setUserInfoModal } = useWindowActionsSelector()
  useAccountEvents()

  async function logOut(): Promise<void> {
    if (!(await confirm(I18nKey.confirm.logout))) return
    try {
      await ipcAction.user.logout()
      // Reached only when the request has succeeded. After a failure the dialog stays open, so the
      // user can press the button again.
      setUserInfoModal(false)
    } catch (error) {
      const extra = { error: tryGetErrorMessage(error) }
      OBS_LOGGER.error({ event: 'user.logout', message: 'User logout failed', extra })
      sendError(I18nKey.error.pleaseTryAgain)
    }
  }

  const footer = (
    <>
      <QmButton
        size="md"
        variant="outline"
        label={I18nKey.common.logout}
        leftSection={<LogOut size={14} />}
        onClick={logOut}
      />
      {isLogin && (
        <QmButton
          size="md"
          label={texts.userCenter}
          rightSection={<ExternalLink size={14} />}
          onClick={() => ipcAction.utils.openLink(getUserCenterUrl())}
        />
      )}
    </>
  )

  return (
    <QmModal
      opened={opened}
      size="lg"
      title={texts.title}
      withFooter
      footer={footer}
      onClose={() => setUserInfoModal(false)}
    >
      {isLogin && (
        <dl className="flex items-center gap-3 rounded-lg border bg-card px-4 py-3 text-sm">
          <UserRound size={18} className="text-muted-foreground" />
          <dt className="text-muted-foreground">{t(texts.email)}</dt>
          <dd className="ml-auto select-text truncate">{email || '--'}</dd>
        </dl>
      )}
    </QmModal>
  )
}
