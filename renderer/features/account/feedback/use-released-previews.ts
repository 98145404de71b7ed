import { useEffect, useRef } from 'react'
import { hasFeedbackAttachmentPreviewUrl } from './attachments'

interface Picture {
  previewUrl?: string
}

function release(pictures: readonly Picture[]): void {
  for (const { previewUrl } of pictures) {
    if (previewUrl && !hasFeedbackAttachmentPreviewUrl(previewUrl)) URL.revokeObjectURL(previewUrl)
  }
}

/**
 * Frees the previews of pictures that are no longer there, and all of them with their component. A sent picture keeps
 * its preview, so that it shows at once in its message.
 */
export function useReleasedPreviews(pictures: readonly Picture[]): void {
  const seen = useRef<readonly Picture[]>([])
  useEffect(() => {
    const kept = new Set(pictures.map(({ previewUrl }) => previewUrl))
    release(seen.current.filter(({ previewUrl }) => !kept.has(previewUrl)))
    seen.current = pictures
  }, [pictures])
  useEffect(
    () => () => {
      release(seen.current)
      seen.current = []
    },
    [],
  )
}
