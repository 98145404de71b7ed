/*
 * Routes control commands for a live source to the window registered as its owner, and stops the
 * source's groups directly when no window takes a stop. One owner is kept per scope, and each
 * registration has a number, so that an outdated one can't remove its successor. `stopAll` uses
 * the same dispatch for each running scope, gives the pages a limited time to react, and then
 * stops the groups itself.
 */
import { setTimeout as wait } from 'node:timers/promises'
import { resolveWindow } from '@main/core/events/open-windows'
import { syncDispatchAction } from '@main/core/events/sync-dispatch.action'
import { OBS_LOGGER } from '@main/core/logger'
import type { Sender } from '@platform'
import { SCOPES } from '@shared/live/session-content'
import type { RealtimeSessionControlCommand } from '@shared/live/session-control'
import { tryGetErrorMessage } from '@shared/log/errors'
import { IpcMainSendType } from '@shared/types/ipc'
import type { LiveScope } from '@shared/types/live-scope'
import type { Windows } from '@shared/types/windows'
import { LIVE_GROUPS } from './live-groups'

/** How long a page may take to begin with a stop. */
const PAGE_PATIENCE_MS = 5000
const POLL_MS = 50

interface Owner {
  owner: Windows
  version: number
  forgetPage(): void
}

const groupsOf = (scope: LiveScope) => Object.values(LIVE_GROUPS[scope])

/** Brings a command to the window that runs a source's session, which first sends what it still hears. */
export class RealtimeSessionControlAction {
  private readonly owners = new Map<LiveScope, Owner>()
  /**
   * Counts over all scopes and is not set back, so no two registrations share a number.
   */
  private registrations = 0

  /** The calling window owns the source until it says otherwise, or its page goes. Answers the registration's number. */
  async registerOwner({ scope }: { scope: LiveScope }, sender: Sender): Promise<number> {
    const owner = resolveWindow(sender.window)
    // Checked before anything changes, so a refused call leaves the present owner in place.
    if (!owner || !SCOPES.includes(scope)) throw new Error(`No window can own the session: ${scope}`)
    const version = ++this.registrations
    // Should the old page's handler run even so, its number no longer matches and
    // `unregisterOwner` returns at once.
    this.owners.get(scope)?.forgetPage()
    const forgetPage = sender.onGone(() => this.unregisterOwner({ scope, version }))
    this.owners.set(scope, { owner, version, forgetPage })
    this.log('info', 'owner.registered', 'Realtime session owner registered', { scope, owner, version })
    return version
  }

  /** A registration that has been replaced changes nothing any more. */
  async unregisterOwner({ scope, version }: { scope: LiveScope; version: number }): Promise<void> {
    const current = this.owners.get(scope)
    // Also true when the scope has no owner. If a window registered as 1 and then again as 2, a
    // late call for 1 leaves 2 alone.
    if (current?.version !== version) return
    current.forgetPage()
    this.owners.delete(scope)
    this.log('info', 'owner.unregistered', 'Realtime session owner unregistered', { scope, version })
  }

  async dispatchCommand({ scope, command, skipConfirm }: RealtimeSessionControlCommand): Promise<void> {
    const owner = this.owners.get(scope)?.owner
    const message = { scope, command, skipConfirm }
    const channel = IpcMainSendType.RealtimeSessionControlCommand
    // This tells of delivery, not of what the page does with the command, which is why `stopAll`
    // watches the groups as well.
    if (owner && syncDispatchAction.sendMessageToWindow(owner, channel, message)) return
    this.log('warn', 'command.unhandled', 'Realtime session control command had no live owner', { ...message, owner })
    // Only a stop is carried out without a window. Any other command ends with the warning.
    if (command === 'stop') await this.stopGroups(scope)
  }

  /** For the end of the application: settles when no live session is left, whether or not their pages answer. */
  async stopAll(): Promise<void> {
    const running = SCOPES.filter((scope) => groupsOf(scope).some((group) => group.running))
    await Promise.all(
      running.map(async (scope) => {
        await this.dispatchCommand({ scope, command: 'stop', skipConfirm: true })
        const deadline = Date.now() + PAGE_PATIENCE_MS
        // A group that is already stopping counts as answered, though it still runs. One that runs
        // and isn't stopping keeps its scope waiting, for at most 5000 ms.
        const isIgnored = () => groupsOf(scope).some((group) => group.running && !group.isStopping)
        while (isIgnored() && Date.now() < deadline) await wait(POLL_MS)
        // Runs whether or not the page answered, since a stop that has begun is not yet a finished
        // one.
        await this.stopGroups(scope)
      }),
    )
  }

  private async stopGroups(scope: LiveScope): Promise<void> {
    // `allSettled` waits for every group, so one stop that rejects doesn't cut short the wait for
    // the others. Rejections end in the log and don't reach the caller.
    const outcomes = await Promise.allSettled(groupsOf(scope).map((group) => group.stop()))
    const errors = outcomes.flatMap((outcome) => ('reason' in outcome ? [tryGetErrorMessage(outcome.reason)] : []))
    if (errors.length === 0) return
    const message = `${errors.length}/${outcomes.length} fallback stops failed`
    this.log('warn', 'fallback-stop.partial-failure', message, { scope, errors })
  }

  private log(level: 'info' | 'warn', name: string, message: string, context: object): void {
    OBS_LOGGER[level]({ event: `realtime-session-control.${name}`, message, context: { ...context } })
  }
}

export const realtimeSessionControlAction = new RealtimeSessionControlAction()
