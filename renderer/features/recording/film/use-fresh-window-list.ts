import { useRecordingAppActions } from '@renderer/store/recording/app.store'
import { useListenWindowFocus } from '@renderer/utils/use-listen-window-focus'
import { useEffect } from 'react'

/** Reads the list when the dialog opens, and again whenever the user comes back from another window. */
export function useFreshWindowList({ enabled }: { enabled: boolean }): void {
  const { mainIsFocus } = useListenWindowFocus()
  const { refreshWindowsList } = useRecordingAppActions()
  useEffect(() => {
    if (enabled && mainIsFocus) void refreshWindowsList()
  }, [enabled, mainIsFocus, refreshWindowsList])
}
