/*
 * Joins the session, its controls and the floating window. The hooks run the session, bring its
 * text and status into the store and manage translation. An effect then opens or closes the
 * floating window as isWindowOpened changes. In the other direction, a message that this window
 * has closed stops the session.
 */
import { useI18n } from '@renderer/components/text/use-i18n'
import { ipcAction } from '@renderer/ipc/action'
import { useListenIPC } from '@renderer/ipc/listen'
import { useGlobalRealtimeData } from '@renderer/store/live/global.store'
import { I18nKey } from '@shared/i18n/keys'
import { IpcMainSendType } from '@shared/types/ipc'
import { Windows } from '@shared/types/windows'
import { useEffect, useRef } from 'react'
import { areaOfDialog } from '../dialog/area-of-dialog'
import { useRealtimeSessionAuthorityController } from '../translation/translation-policy'
import { GlobalRealtimeActions } from './actions'
import { globalSession } from './global-session'
import { GlobalRealtimeOptions } from './options'
import { useGlobalRealtimeChildSession } from './use-global-child-session'
import { useGlobalSession } from './use-global-session'

const ID = Windows.GlobalRealtimeWindow

/** Drives the whole system's session, and the floating window that shows its text. Closing that ends the session. */
export function GlobalRealtimeWindow() {
  const t = useI18n()
  const { isWindowOpened, ui } = useGlobalRealtimeData()
  // Measured when the floating window is opened, to tell it the area of the dialog.
  const box = useRef<HTMLDivElement>(null)
  useGlobalSession()
  useGlobalRealtimeChildSession()
  useRealtimeSessionAuthorityController({ scope: 'global', enabled: ui.isEnableTranslation })

  // Depends on isWindowOpened alone, so other renders send no request. It also runs after the
  // first render, where a false flag asks for a close.
  useEffect(() => {
    const { openChildWindow, closeWindow } = ipcAction.windows
    // The session goes on without it, and the text is in the note.
    const request = isWindowOpened ? openChildWindow(ID, areaOfDialog(box.current)) : closeWindow(ID)
    // A failed request is ignored on purpose: the session does not depend on the floating window.
    request.catch(() => {})
  }, [isWindowOpened])
  // The message can concern any window, hence the check of the id. The flag lets a close pass
  // without a stop when the session is already over, as after the request in the effect above.
  useListenIPC(IpcMainSendType.WindowClosed, (id) => {
    if (id === ID && isWindowOpened) void globalSession.stop()
  })

  return (
    <div ref={box} className="flex h-full min-h-0 flex-col gap-4 p-5">
      <h2 data-testid="home-global-realtime-window-title" className="pr-8 font-semibold text-lg">
        {t(I18nKey.home.mainCards.global.title)}
      </h2>
      <div className="-mx-1 min-h-0 flex-1 overflow-y-auto px-1">
        <GlobalRealtimeOptions />
      </div>
      <GlobalRealtimeActions onStart={() => globalSession.start()} onStop={() => globalSession.stop()} />
    </div>
  )
}
