/*
 * Holds what the microphone's recording dialog shows, from `noRecording` on; `reset` puts those
 * fields back and keeps the actions, because `set` merges.
 */
import { create } from 'zustand'
import { useShallow } from 'zustand/react/shallow'
import { noRecording, type RecordingFields, recordingSetters } from './recording-fields'

interface MicrophoneRecordingStore extends RecordingFields {
  actions: ReturnType<typeof recordingSetters> & { reset(): void }
}

/** The dialog that records the microphone. */
export const useQmRecordingMicrophoneStore = create<MicrophoneRecordingStore>()((set) => ({
  ...noRecording,
  actions: { ...recordingSetters(set), reset: () => set(noRecording) },
}))

/**
 * The rest is a new object each time, so without the shallow comparison it would never count as
 * unchanged.
 */
export const useRecordingMicrophoneData = () =>
  useQmRecordingMicrophoneStore(useShallow(({ actions, ...data }) => data))
export const useRecordingMicrophoneActions = () => useQmRecordingMicrophoneStore((store) => store.actions)
