/*
 * Keeps the draft of new feedback as one object in React state: type, text, log choice, pictures
 * and the request id. Each edit goes through change, which merges the new fields and renews the id
 * in the same step. Previews are object URLs, freed by useReleasedPreviews once their pictures
 * have left the draft.
 */
import { FeedbackType } from '@shared/types/enums'
import { type ChangeEvent, useMemo, useState } from 'react'
import { type AttachmentEntry, describeFile } from './attachments'
import { imagesOf } from './image-file-chooser'
import { useReleasedPreviews } from './use-released-previews'

interface DraftImage {
  id: string
  file: File
  previewUrl: string
}

interface Draft {
  draftType: FeedbackType
  draftContent: string
  draftIncludeLog: boolean
  /** The server takes two requests with one id for one. Every change of the draft makes it a new request. */
  draftRequestId: string
  images: DraftImage[]
}

const createDraftRequestId = () => crypto.randomUUID()

const emptyDraft = (): Draft => ({
  draftType: FeedbackType.Advice,
  draftContent: '',
  draftIncludeLog: true,
  draftRequestId: createDraftRequestId(),
  images: [],
})

/** New feedback that is being written. */
export function useFeedbackComposeDraft() {
  // Passed uncalled, so that React builds the first draft once and not at each render.
  const [draft, setDraft] = useState(emptyDraft)
  const { draftType, draftContent, draftIncludeLog, draftRequestId, images } = draft
  useReleasedPreviews(images)

  const change = (change: (before: Draft) => Partial<Draft> | undefined) =>
    setDraft((before) => {
      // Undefined means nothing changed: the same object is returned, React keeps the draft, and
      // the request id stays valid for a repeated submission.
      const changes = change(before)
      return changes ? { ...before, ...changes, draftRequestId: createDraftRequestId() } : before
    })
  const setterOf =
    <Field extends 'draftType' | 'draftContent' | 'draftIncludeLog'>(field: Field) =>
    (value: Draft[Field]) =>
      change((before) => (before[field] === value ? undefined : { [field]: value }))

  const draftImages = useMemo<AttachmentEntry[]>(
    () => images.map(({ id, file, previewUrl }) => ({ ...describeFile(id, file), previewUrl })),
    [images],
  )

  return {
    draftType,
    draftContent,
    draftIncludeLog,
    draftRequestId,
    draftImages,
    isDirty:
      draftType !== FeedbackType.Advice || draftContent.trim() !== '' || !draftIncludeLog || draftImages.length > 0,
    setDraftType: setterOf('draftType'),
    setDraftContent: setterOf('draftContent'),
    setDraftIncludeLog: setterOf('draftIncludeLog'),
    selectDraftFiles(event: ChangeEvent<HTMLInputElement>): void {
      // Ids and previews are made before the state update, since React may run an updater twice
      // and would leave an unused URL behind.
      const added = imagesOf(event).map((file) => ({
        id: crypto.randomUUID(),
        file,
        previewUrl: URL.createObjectURL(file),
      }))
      // Else the same files could not be chosen again.
      event.currentTarget.value = ''
      if (added.length > 0) change((before) => ({ images: [...before.images, ...added] }))
    },
    removeDraftImage: (fileId: string) =>
      change((before) =>
        before.images.some(({ id }) => id === fileId)
          ? { images: before.images.filter(({ id }) => id !== fileId) }
          : undefined,
      ),
    // A fresh draft brings a new id and no images, which lets the previews of the old ones be
    // freed.
    resetDraft: () => setDraft(emptyDraft()),
    getDraftFiles: () => images.map(({ file }) => file),
  }
}

export type FeedbackComposeDraft = ReturnType<typeof useFeedbackComposeDraft>
