/*
 * Lets the windows command the microphone of a running capture, and lets a developer look at the
 * engine's service. A capture is registered under its scope; commands find it by that scope and
 * reach it only while it runs, and its microphone notices are broadcast with the scope attached.
 * The debug members wrap their work so that a failure comes back as a value instead of a
 * rejection.
 */
import { syncDispatchAction } from '@main/core/events/sync-dispatch.action'
import { OBS_LOGGER } from '@main/core/logger'
import type { CaptureMicrophone } from '@shared/capture-engine/protocol'
import { tryGetErrorMessage } from '@shared/log/errors'
import { IpcMainSendType } from '@shared/types/ipc'
import type { LiveScope } from '@shared/types/live-scope'
import { checkCaptureEngineCapability } from './capability'
import { captureEngineManager } from './capture-engine-manager'
import { CaptureEngineFallbackManager, shouldUseCaptureEngineRuntime } from './capture-path'
import type { CaptureNotice, CaptureSession } from './capture-session'

/** A capture whose microphone the windows command. */
export interface MicrophoneControl {
  readonly isRunning: boolean
  readonly captureSession: CaptureSession | undefined
  startMicrophone(uid?: string): void
  stopMicrophone(): void
  switchMicrophone(uid: string): void
  muteMicrophone(): void
  unmuteMicrophone(): void
}

type DebugResult<Data> = { ok: true; data: Data } | { ok: false; error: string }

async function tryOut<Data>(work: () => Data | Promise<Data>): Promise<DebugResult<Data>> {
  try {
    // The `await` belongs inside the `try`: with it, a rejected promise is caught as well as a
    // direct throw.
    return { ok: true, data: await work() }
  } catch (error) {
    return { ok: false, error: tryGetErrorMessage(error) }
  }
}

function askService<Data>(work: () => Promise<Data>): Promise<DebugResult<Data>> {
  return tryOut(() => {
    // Thrown inside the work that tryOut runs, so a stopped service also comes back as `ok:
    // false`.
    if (!captureEngineManager.isRunning) throw new Error('The service is not running')
    return work()
  })
}

/** The windows' door to the captures that the main process makes. */
export class CaptureEngineAction {
  private readonly captures = new Map<LiveScope, { control: MicrophoneControl; stopForwarding(): void }>()
  private readonly fallbackManager = new CaptureEngineFallbackManager()

  registerOrchestrator(scope: LiveScope, control: MicrophoneControl): void {
    // Without this, the listener on the session registered before would stay, and that session's
    // notices would go on being broadcast under the scope.
    this.unregisterOrchestrator(scope)
    // Read once, so the session must exist by now for its notices to be forwarded.
    // `stopForwarding` has to detach from this same session, even if the control has another by
    // then.
    const session = control.captureSession
    const forward = (notice: CaptureNotice) => forwardMicrophone(scope, notice)
    session?.on('sessionEvent', forward)
    this.captures.set(scope, { control, stopForwarding: () => session?.off('sessionEvent', forward) })
  }

  /** With a control, only if the scope still is that one's. */
  unregisterOrchestrator(scope: LiveScope, control?: MicrophoneControl): void {
    const capture = this.captures.get(scope)
    // This lets a capture that ends late clean up after itself without removing the one that has
    // taken over its scope.
    if (!capture || (control && capture.control !== control)) return
    capture.stopForwarding()
    this.captures.delete(scope)
  }

  shouldUseCaptureEngine(): boolean {
    return shouldUseCaptureEngineRuntime()
  }

  /** Fails while the service does not run; the window then lists the microphones itself. */
  async getMicrophoneDevices(): Promise<CaptureMicrophone[]> {
    const devices = await captureEngineManager.listMicrophoneDevices()
    // Only these five fields go on to the window; anything else that the service sends with a
    // device is left out.
    return devices.map(({ uid, name, manufacturer, isDefault, isMuted }) => ({
      ...{ uid, name, manufacturer, isDefault, isMuted },
    }))
  }

  startMicrophone(scope: LiveScope, uid?: string): void {
    // With no running capture the command is dropped. Starting and switching leave a warning then;
    // stopping, muting and unmuting do so silently.
    this.find(scope, 'start-mic')?.startMicrophone(uid)
  }

  stopMicrophone(scope: LiveScope): void {
    this.find(scope)?.stopMicrophone()
  }

  switchMicrophone(scope: LiveScope, uid: string): void {
    this.find(scope, 'switch-mic')?.switchMicrophone(uid)
  }

  muteMicrophone(scope: LiveScope): void {
    this.find(scope)?.muteMicrophone()
  }

  unmuteMicrophone(scope: LiveScope): void {
    this.find(scope)?.unmuteMicrophone()
  }

  /**
   * Reads the manager's own state and asks the process nothing, so it answers with the service
   * stopped too; `pid` is then null.
   */
  debugGetServeStatus = () =>
    tryOut(() => ({ running: captureEngineManager.isRunning, pid: captureEngineManager.pid ?? null }))

  debugStartServe = () =>
    tryOut(async () => {
      // Chosen before the start, since afterwards `isRunning` would be true in both cases.
      const message = captureEngineManager.isRunning ? 'The service runs already' : 'The service has started'
      if (!captureEngineManager.isRunning) await captureEngineManager.start()
      return { message, pid: captureEngineManager.pid }
    })

  debugStopServe = () =>
    tryOut(async () => {
      if (!captureEngineManager.isRunning) return { message: 'The service was not running' }
      await captureEngineManager.stop()
      return { message: 'The service has stopped' }
    })

  debugPing = () => askService(async () => ({ status: await captureEngineManager.ping() }))
  debugGetCapabilities = () => askService(captureEngineManager.getCapabilities)
  debugGetPermissions = () => askService(captureEngineManager.getPermissions)
  debugPreviewSource = (sourceId: string) => askService(() => captureEngineManager.previewSource(sourceId))

  debugListSources = () =>
    askService(async () => {
      const sources = await captureEngineManager.listSources()
      return { count: sources.length, sources }
    })

  debugListMicrophones = () =>
    askService(async () => {
      const devices = await captureEngineManager.listMicrophoneDevices()
      return { count: devices.length, devices }
    })

  debugCheckCapability = () => tryOut(() => checkCaptureEngineCapability('screen-audio'))
  debugGetFallbackDecision = () => tryOut(() => this.fallbackManager.reevaluate())

  /**
   * A capture that is registered but not running counts as none, so callers need no check beyond
   * `?.`.
   */
  private find(scope: LiveScope, warning?: string): MicrophoneControl | undefined {
    const control = this.captures.get(scope)?.control
    if (control?.isRunning) return control
    if (warning) {
      const event = `capture-engine-action.${warning}.no-session`
      OBS_LOGGER.warn({ event, message: 'Nothing is being captured', context: { scope } })
    }
    return undefined
  }
}

/**
 * Passes on the volume and the state of the microphone; other kinds of notice are ignored here.
 */
function forwardMicrophone(scope: LiveScope, notice: CaptureNotice): void {
  if (notice.type === 'micVolume') {
    const { rms, peak } = notice.payload
    syncDispatchAction.broadcastMessage(IpcMainSendType.CaptureEngineMicVolume, { scope, rms, peak })
  } else if (notice.type === 'micState') {
    syncDispatchAction.broadcastMessage(IpcMainSendType.CaptureEngineMicStateChanged, { scope, ...notice.payload })
  }
}

/**
 * The registrations live in this object, so captures and windows have to share it; a second
 * instance would know none of them.
 */
export const captureEngineAction = new CaptureEngineAction()
