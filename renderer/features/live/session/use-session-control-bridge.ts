/*
 * Registers this window as owner of one scope's session while `enabled` holds, and passes the
 * commands that arrive over IPC to the session's callbacks. Registration yields a version, which
 * the cleanup hands back to give up exactly that ownership.
 */
import { ipcAction } from '@renderer/ipc/action'
import { useListenIPC } from '@renderer/ipc/listen'
import { OBS_LOGGER } from '@renderer/services/log'
import { tryGetErrorMessage } from '@shared/log/errors'
import { RunningStatus } from '@shared/types/enums'
import { IpcMainSendType } from '@shared/types/ipc'
import type { LiveScope } from '@shared/types/live-scope'
import { useEffect } from 'react'

interface SessionState {
  isStarting?: boolean
  status: RunningStatus
}

/**
 * Starting counts too, so that a session can be commanded before its status says that it runs.
 */
export const shouldEnableRealtimeSessionControlBridge = ({ isStarting, status }: SessionState): boolean =>
  isStarting === true || status === RunningStatus.Running || status === RunningStatus.Paused

interface SessionControl {
  enabled: boolean
  scope: LiveScope
  /** Both name the events of the log. */
  source: string
  engine: string
  onPause?(): Promise<unknown>
  onResume?(): Promise<unknown>
  onStop(options: { skipConfirm: boolean }): Promise<unknown>
}

/** Makes this window the owner of a source's session: other windows, menus and the quit then command it through here. */
export function useRealtimeSessionControlBridge(control: SessionControl): void {
  const { enabled, scope, source, engine } = control

  // The callbacks are left out of the dependencies, so a render that brings new ones does not
  // register the owner again.
  useEffect(() => {
    if (!enabled) return
    const { registerOwner, unregisterOwner } = ipcAction.realtimeSessionControl
    const warn = (step: string, message: string) => (error: unknown) =>
      OBS_LOGGER.warn({
        event: `${source}.${engine}.session-control.owner.${step}.failed`,
        message,
        extra: { error: tryGetErrorMessage(error) },
      })
    const registration = registerOwner({ scope })
    // This logs a failure but leaves `registration` itself rejected. The cleanup therefore
    // swallows the rejection on its own, having nothing to unregister.
    registration.catch(warn('register', 'Failed to register realtime session owner'))
    return () => {
      // It may still be under way. Its number keeps it from ending a newer one.
      registration.then(
        (version) =>
          unregisterOwner({ scope, version }).catch(warn('unregister', 'Failed to unregister realtime session owner')),
        () => {},
      )
    }
  }, [enabled, engine, scope, source])

  useListenIPC(IpcMainSendType.RealtimeSessionControlCommand, async ({ scope: target, command, skipConfirm }) => {
    // Commands for other scopes arrive here as well and must not touch this session.
    if (!enabled || target !== scope) return
    // Whatever is neither pause nor resume ends the session, and the confirmation is skipped just
    // when the flag is exactly true.
    if (command === 'pause') await control.onPause?.()
    else if (command === 'resume') await control.onResume?.()
    else await control.onStop({ skipConfirm: skipConfirm === true })
  })
}
