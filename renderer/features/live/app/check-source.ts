/*
 * Checks the selected source against a freshly read window list just before a session starts, and
 * warns or guides the user if it can't be used.
 */
import { useRealtimeAppStore } from '@renderer/store/live/app.store'
import { ensureHomePermissionsOrGuide } from '@renderer/store/permission-guide.store'
import { getWindowAndAppList } from '@renderer/store/recording/recordable-windows'
import { sendWarning } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'

/** Whether the chosen source can be listened to now. The user has then been told why not. */
export async function checkSource(retry: () => unknown): Promise<boolean> {
  const { selectedWindow, isLoading, actions } = useRealtimeAppStore.getState()
  if (!selectedWindow) return false
  if (isLoading.spin || isLoading.skeleton) {
    sendWarning(I18nKey.warning.inLoading)
    return false
  }
  // A missing list is treated as a lack of screen recording permission, and retry is handed to the
  // guide. An empty list is still a list and goes on to the comparison.
  const windowList = await getWindowAndAppList()
  if (!windowList) {
    await ensureHomePermissionsOrGuide(['screenRecording'], async () => void (await retry()))
    return false
  }
  // A source found again under a remapped entry is as good as an exact match; any other resolution
  // counts as gone.
  const { resolution } = await actions.syncWindowListSelection(windowList)
  if (resolution === 'exact' || resolution === 'remapped') return true
  sendWarning(I18nKey.warning.appNotFound)
  return false
}
