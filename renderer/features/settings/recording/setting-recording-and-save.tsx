/*
 * Lays out the four recording sections and gives each its anchor key and frame classes. useAnchor
 * tells which key to highlight, and the section with that key gets a ring.
 */
import { SETTING_RECORDING_AND_SAVE_ANCHORS as ANCHORS } from '@renderer/config/recording'
import { cn } from '@renderer/utils/cn'
import { AudioArchiveSection } from './audio-archive-section'
import { CaptureAudioSection } from './capture-audio-section'
import { RealtimeAppSection } from './realtime-app-section'
import { RecordAppSection } from './record-app-section'
import { type AnchoredSectionProps, useAnchor } from './use-anchor'

/** Where and how recordings are saved. */
export function SettingRecordingAndSave() {
  const highlighted = useAnchor()
  // Colour, offset and transition of the ring are set on all sections, but without ring-2 it has
  // no width and stays invisible. Adding or removing that one class is what fades the highlight in
  // and out.
  const section = (anchorKey: string): AnchoredSectionProps => ({
    anchorKey,
    className: cn(
      'scroll-mt-2 rounded-lg ring-primary/60 ring-offset-8 ring-offset-popover transition-shadow duration-300',
      highlighted === anchorKey && 'ring-2',
    ),
  })
  return (
    <div className="flex flex-col gap-6">
      <AudioArchiveSection {...section(ANCHORS.audioArchive)} />
      <CaptureAudioSection {...section(ANCHORS.captureAudio)} />
      <RealtimeAppSection {...section(ANCHORS.realtimeApp)} />
      <RecordAppSection {...section(ANCHORS.recordApp)} />
    </div>
  )
}
