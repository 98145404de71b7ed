import { useRecordingAppData } from '@renderer/store/recording/app.store'
import { RecordingStatus } from '@shared/types/enums'
import { useEffect, useRef } from 'react'
import { SourceCard } from './source-card'

/** What is being filmed, as it happens. During a pause the still picture behind it shows. */
export function RecordingPreview({ stream }: { stream: MediaStream | null }) {
  const { recordingStatus } = useRecordingAppData()
  const video = useRef<HTMLVideoElement>(null)
  const isFilming = stream !== null && recordingStatus === RecordingStatus.Recording

  useEffect(() => {
    const element = video.current
    if (!element) return
    element.srcObject = stream
    // A picture that cannot play is missed by nobody who looks at the window itself.
    if (isFilming) element.play().catch(() => {})
    else element.pause()
  }, [stream, isFilming])

  return (
    <SourceCard>
      <video ref={video} muted hidden={!isFilming} className="absolute inset-0 size-full bg-muted object-contain p-3" />
    </SourceCard>
  )
}
