/*
 * Shows the dialog with the animation on the left and the controls on the right. Whether it is
 * open lives in the windows store, while the reason it may refuse to close comes from the live
 * store. Closing therefore passes through one function that looks at the session first.
 */
import { useAlert } from '@renderer/components/dialog/alert-dialog-provider'
import { QmModal } from '@renderer/components/dialog/qm-modal'
import { CUSTOM_IMAGE_FILES } from '@renderer/config/resources'
import { useGlobalRealtimeActions, useGlobalRealtimeData } from '@renderer/store/live/global.store'
import { useWindowActionsSelector, useWindowsStore } from '@renderer/store/windows.store'
import { I18nKey } from '@shared/i18n/keys'
import { toPageAddress } from '@shared/page-address'
import { GlobalRealtimeAnimation } from './animation'
import { GlobalRealtimeWindow } from './window'

/** Live transcription of everything that the computer plays. It stays open while it listens. */
export function GlobalRealtimeModal() {
  const alert = useAlert()
  const opened = useWindowsStore((store) => store.globalRealtimeModal)
  const { setGlobalModal } = useWindowActionsSelector()
  const { isWindowOpened, runningInfo } = useGlobalRealtimeData()
  const { resetRuntimeState } = useGlobalRealtimeActions()

  function close() {
    // isStarting is checked too, because a start can be under way before isWindowOpened is true.
    // With either flag set, the user only gets an alert with an OK button, and the dialog stays.
    if (isWindowOpened || runningInfo.isStarting) {
      const { title, body } = I18nKey.alert.stop
      // `void` drops what the alert returns, so `close` gives back undefined on both paths.
      return void alert({ title, body, cancelButton: I18nKey.common.ok, cancelButtonVariant: 'default' })
    }
    // Reached only when nothing runs or starts, so the reset cannot pull the state from under a
    // session.
    setGlobalModal(false)
    resetRuntimeState()
  }

  return (
    <QmModal
      size="3xl"
      opened={opened}
      onClose={close}
      title={I18nKey.realtimeApp.title}
      withHeader={false}
      bodyClassName="flex h-[65vh] max-h-[650px] min-h-[min(550px,90vh)] overflow-hidden p-0"
      contentTestId="global-realtime"
    >
      <div
        className="grid w-1/2 place-items-center overflow-hidden bg-center bg-cover"
        style={{ backgroundImage: `url(${toPageAddress(CUSTOM_IMAGE_FILES.bgPro)})` }}
      >
        <GlobalRealtimeAnimation />
      </div>
      <div className="w-1/2 min-w-0">
        <GlobalRealtimeWindow />
      </div>
    </QmModal>
  )
}
