import { privacy } from '@platform'

/** Where the system does not tell, the attempt to capture will. The checks' argument is read by the dispatcher's log. */
export class RecordingAction {
  async checkMicrophonePermission(_source?: string): Promise<boolean> {
    return (await privacy.getMediaAccessStatus('microphone')) !== 'denied'
  }

  async checkScreenCaptureAccess(_source?: string): Promise<boolean> {
    return (await privacy.getMediaAccessStatus('screen')) !== 'denied'
  }

  openMicrophonePermissionSettings(): Promise<void> {
    return privacy.openSettings('microphone')
  }

  openScreenRecordingPermissionSettings(): Promise<void> {
    return privacy.openSettings('screen')
  }
}

export const recordingAction = new RecordingAction()
