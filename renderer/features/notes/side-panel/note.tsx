import { DialogEmptyState } from '@renderer/components/display/dialog-empty-state'
import { useI18n } from '@renderer/components/text/use-i18n'
import { useMediaStore } from '@renderer/store/media.store'
import { I18nKey } from '@shared/i18n/keys'
import { lazy, Suspense, useEffect, useState } from 'react'
import { noteDocuments } from './note-documents'

const RichTextEditor = lazy(async () => ({ default: (await import('./editor/rich-text-editor')).RichTextEditor }))

type Loading = { state: 'loading' | 'failed' } | { state: 'loaded'; defaultValue: string }

function useNote(mediaId: number) {
  const [note, setNote] = useState<Loading>({ state: 'loading' })
  const isLoading = note.state === 'loading'
  useEffect(() => {
    if (!isLoading) return
    noteDocuments.open(mediaId).then(
      (defaultValue) => setNote({ state: 'loaded', defaultValue }),
      () => setNote({ state: 'failed' }),
    )
  }, [mediaId, isLoading])
  return {
    note,
    onSave: (readHtml: () => string) => noteDocuments.change(mediaId, readHtml),
    onRetry: () => setNote({ state: 'loading' }),
  }
}

/** There is no editor before the stored text has come: whatever was typed into it would replace that text. */
function NoteOfMedia({ mediaId }: { mediaId: number }) {
  const t = useI18n()
  const { note, onSave, onRetry } = useNote(mediaId)
  const { side } = I18nKey.transcription
  if (note.state === 'failed') {
    return <DialogEmptyState title={t(side.loadFailed)} actionLabel={t(I18nKey.common.retry)} onAction={onRetry} />
  }
  if (note.state !== 'loaded') return null
  return (
    <Suspense>
      <RichTextEditor
        defaultValue={note.defaultValue}
        label={t(side.note)}
        placeholder={t(side.typeNote)}
        onChange={onSave}
      />
    </Suspense>
  )
}

/** Each media gets an editor of its own, so that neither a change nor an undo can land in another's note. */
export function Note() {
  const mediaId = useMediaStore(({ media }) => media?.id)
  return mediaId ? <NoteOfMedia key={mediaId} mediaId={mediaId} /> : null
}
