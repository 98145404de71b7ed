/*
 * Turns microphone requests into commands for the capture session of a subclass. The subclass says
 * whether it runs and which session it has, and each request passes through `running`, which
 * checks both at that moment.
 */
import type { MicrophoneControl } from './capture-engine.action'
import type { CaptureSession } from './capture-session'

/** The microphone of one capture. A capture that does not run gets no commands, and `onIdle` hears of them. */
export abstract class MicrophoneCommands implements MicrophoneControl {
  abstract readonly isRunning: boolean
  abstract readonly captureSession: CaptureSession | undefined
  protected abstract onIdle(command: string): void

  startMicrophone(uid?: string): void {
    // An empty uid counts as none, and the command then names no device.
    this.running('startMicrophone')?.sendCommand('mic.start', uid ? { uid } : {})
  }

  stopMicrophone(): void {
    this.running('stopMicrophone')?.sendCommand('mic.stop', {})
  }

  switchMicrophone(uid: string): void {
    this.running('switchMicrophone')?.sendCommand('mic.switch', { uid })
  }

  muteMicrophone(): void {
    this.running('muteMicrophone')?.sendCommand('mic.mute', {})
  }

  unmuteMicrophone(): void {
    this.running('unmuteMicrophone')?.sendCommand('mic.unmute', {})
  }

  private running(command: string): CaptureSession | undefined {
    if (this.isRunning && this.captureSession) return this.captureSession
    // The request is not kept for later: the subclass hears its name, and the caller gets no
    // error.
    this.onIdle(command)
    return undefined
  }
}
