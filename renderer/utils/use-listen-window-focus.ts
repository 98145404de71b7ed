import { useListenIPC } from '@renderer/ipc/listen'
import { useWindowDataSelector, useWindowsStore } from '@renderer/store/windows.store'
import { IpcMainSendType } from '@shared/types/ipc'
import { Windows } from '@shared/types/windows'

/** Follows whether the main window has the focus, as the main process tells it. */
export function useListenWindowFocus() {
  const { mainWindowBlur: mainIsBlur } = useWindowDataSelector()
  const note = (isFocused: boolean) => useWindowsStore.getState().actions.setIsBlur(Windows.MainWindow, !isFocused)
  useListenIPC(IpcMainSendType.WindowFocus, note, [], true)
  return { mainIsBlur, mainIsFocus: !mainIsBlur }
}
