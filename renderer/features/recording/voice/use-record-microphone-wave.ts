/*
 * Ties a VoiceRecording to a component's life and hands its controls and current volume to the
 * view.
 */
import { useDeviceStore } from '@renderer/store/devices.store'
import { useRecordingMicrophoneData } from '@renderer/store/recording/microphone.store'
import { RecordingStatus } from '@shared/types/enums'
import { useEffect, useState } from 'react'
import { VoiceRecording } from './voice-recording'

/** The one recording of a mounted dialog. It ends, and is saved, when the dialog goes. */
export function useRecordMicrophoneWave({ enabled = true }: { enabled?: boolean } = {}) {
  const [volume, setVolume] = useState(0)
  // The initializer function runs once per mount, so renders share one recorder instead of making
  // new ones.
  const [recording] = useState(() => new VoiceRecording(setVolume))
  const { recordingStatus } = useRecordingMicrophoneData()
  const deviceId = useDeviceStore((store) => store.actions.getCurrentDeviceId())

  // Cleanup runs on unmount and also when `enabled` turns false.
  useEffect(() => {
    if (!enabled) return
    return () => recording.leave()
  }, [enabled, recording])

  // Follows a newly chosen device while recording or paused. A status change reruns it too, even
  // with the same device.
  useEffect(() => {
    if (enabled && recordingStatus !== RecordingStatus.Stopped) recording.followDevice(deviceId)
  }, [enabled, recordingStatus, deviceId, recording])

  return {
    volume,
    onRecord: () => recording.record(),
    onPause: () => recording.pause(),
    onResume: () => recording.resume(),
    onStop: (isCancel = false) => (isCancel ? recording.cancel() : recording.stop()),
  }
}
