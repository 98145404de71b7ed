import { useIsEditingSelector, useMediaActionsSelector, useMediaStore } from '@renderer/store/media.store'
import { domAnimation, LazyMotion, MotionConfig } from 'motion/react'
import { useEffect } from 'react'
import { TranscriptionEditing } from './editing/transcription-editing'
import { TranscriptionScrollAffix } from './follow/scroll-affix'
import { TranscriptionPreview } from './preview/transcription-preview'

export function EditingMode() {
  return <TranscriptionScrollAffix>{(follow) => <TranscriptionEditing {...follow} />}</TranscriptionScrollAffix>
}

export function PreviewMode() {
  return <TranscriptionScrollAffix>{(follow) => <TranscriptionPreview {...follow} />}</TranscriptionScrollAffix>
}

/** The current run's rows. Fills its parent, which must have a height. */
export function TranscriptionRender() {
  const Mode = useIsEditingSelector() ? EditingMode : PreviewMode
  // Another run gets a list of its own, so that no field, selection or scroll state is carried over to it.
  const runId = useMediaStore(({ media }) => media?.currentRunHistory?.id)
  const { toggleEditing } = useMediaActionsSelector()
  useEffect(() => () => toggleEditing(false), [toggleEditing])
  return (
    <LazyMotion features={domAnimation}>
      <MotionConfig reducedMotion="user">
        <Mode key={runId} />
      </MotionConfig>
    </LazyMotion>
  )
}
