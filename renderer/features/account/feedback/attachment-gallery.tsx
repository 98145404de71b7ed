/*
 * Shows attachments as a row of small pictures, each of which opens large in a dialog. The gallery
 * hands its list to a hook that first takes what is known locally or from the cache, then asks for
 * the remaining addresses and merges the answers in. Each tile gets its entry and the address
 * state found under its file id, and draws a spinner, a name or a clickable picture from them.
 * Clicking passes the address up to the gallery, whose state opens the dialog.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { Dialog, DialogContent, DialogDescription, DialogTitle } from '@renderer/components/dialog/dialog'
import { LoadingSpinner } from '@renderer/components/display/loading-spinner'
import { useI18n } from '@renderer/components/text/use-i18n'
import { cn } from '@renderer/utils/cn'
import { I18nKey } from '@shared/i18n/keys'
import { TriangleAlert, X } from 'lucide-react'
import { type ReactNode, useEffect, useState } from 'react'
import {
  type AttachmentEntry,
  defaultResolveAttachmentUrl,
  knownUrl,
  type ResolveUrl,
  rememberUrl,
  requestUrl,
  type ShownUrl,
} from './attachments'

/**
 * The file name under a tile is given w-20 or w-24 to match these widths, so change both places
 * together.
 */
const SIZES = { sm: 'size-20', md: 'size-24' }

/** Asks for the addresses of those that have no local picture. Answers for an older list are dropped. */
function useShownUrls(attachments: AttachmentEntry[], resolveUrl: ResolveUrl): Record<string, ShownUrl> {
  const [urls, setUrls] = useState<Record<string, ShownUrl>>({})
  // Runs again whenever the array or the resolver is a new object, even with equal contents, so
  // callers should keep both stable between renders.
  useEffect(() => {
    let isCurrent = true
    // Keyed by file id, so an id that is listed twice is asked for once.
    const known = Object.fromEntries(attachments.map((entry) => [entry.fileId, knownUrl(entry)]))
    setUrls(known)
    // Only entries with neither a preview nor an unexpired cache entry are loading. A failure
    // remembered less than a minute ago comes back as an error and is not asked for again here.
    const missing = Object.keys(known).filter((fileId) => known[fileId]?.status === 'loading')
    if (missing.length === 0) return
    // The answers are applied together, after the slowest one. requestUrl turns a rejection into
    // undefined, so one failed file does not keep the others from showing.
    void Promise.all(missing.map(async (fileId) => [fileId, await requestUrl(fileId, resolveUrl)] as const)).then(
      (answers) => {
        // A dropped answer is not cached either. If the newer list wants the same file while the
        // request is pending, requestUrl gives it the same promise.
        if (!isCurrent) return
        const found = Object.fromEntries(answers.map(([fileId, url]) => [fileId, rememberUrl(fileId, url)]))
        // Merges instead of replacing, because the answers cover only the missing files and the
        // known ones must stay.
        setUrls((before) => ({ ...before, ...found }))
      },
    )
    return () => {
      isCurrent = false
    }
  }, [attachments, resolveUrl])
  return urls
}

interface TileProps {
  entry: AttachmentEntry
  /**
   * Undefined on the first render and for an entry just added, because the effect that fills the
   * state runs after rendering.
   */
  shown?: ShownUrl
  size: keyof typeof SIZES
  onOpen: (url: string) => void
}

/**
 * With isOver the notice covers its parent, which must be positioned; the tile's box is relative
 * for that reason.
 */
function Notice({ children, isOver }: { children: ReactNode; isOver?: boolean }) {
  return (
    <span
      className={cn(
        'flex size-full flex-col items-center justify-center gap-1 p-1 text-center text-[11px] leading-tight',
        isOver && 'absolute inset-0 bg-background/80',
      )}
    >
      {children}
    </span>
  )
}

/**
 * Picks one of three looks: waiting, no address, or picture. The order matters, since a missing
 * address means failure only once waiting is ruled out.
 */
function Tile({ entry, shown, size, onOpen }: TileProps) {
  const t = useI18n()
  const { uploadStatus, previewUrl, fileName, fileId } = entry
  const name = fileName || fileId
  const url = shown?.url ?? previewUrl
  const box = cn('relative overflow-hidden rounded-md', SIZES[size])
  // An entry without an upload status counts as ready, which gives undefined and so no notice.
  const upload = {
    uploading: (
      <>
        <LoadingSpinner size={14} />
        {t(I18nKey.alert.info.uploading)}
      </>
    ),
    error: (
      <>
        <TriangleAlert size={14} className="text-destructive" />
        {t(I18nKey.error.pleaseTryAgain)}
      </>
    ),
    ready: undefined,
  }[uploadStatus ?? 'ready']

  // A local preview skips this branch, so a picture chosen on this computer shows at once, even
  // while it is uploading.
  if (!previewUrl && (!shown || shown.status === 'loading')) {
    return (
      <div className={cn(box, 'animate-pulse bg-muted text-muted-foreground')}>
        <Notice>
          <LoadingSpinner size={14} />
          {t(uploadStatus === 'uploading' ? I18nKey.alert.info.uploading : I18nKey.alert.info.loading)}
        </Notice>
      </div>
    )
  }
  // Reached when asking has failed. There is nothing to open, so the tile is a plain box with the
  // file name, or the file id without one.
  if (!url) {
    return (
      <div className={cn(box, 'border border-dashed text-muted-foreground')}>
        <Notice>
          {uploadStatus === 'error' && upload}
          <span className="line-clamp-3 break-all">{name}</span>
        </Notice>
      </div>
    )
  }
  // The upload notice lies over the picture but inside the button, so a click on it still opens
  // the picture.
  return (
    <button type="button" aria-label={name} className={cn(box, 'block bg-muted')} onClick={() => onOpen(url)}>
      <img src={url} alt={name} loading="lazy" className="size-full object-cover" />
      {upload && <Notice isOver>{upload}</Notice>}
    </button>
  )
}

interface AttachmentGalleryProps {
  attachments: AttachmentEntry[]
  resolveAttachmentUrl?: ResolveUrl
  /** With it, every picture can be removed. */
  onRemoveAttachment?: (fileId: string) => void
  size?: keyof typeof SIZES
  showFileName?: boolean
}

export function AttachmentGallery(props: AttachmentGalleryProps) {
  // The default resolver is a module constant and keeps its identity. A function written inline by
  // a caller would restart the lookup at every render.
  const { attachments, resolveAttachmentUrl = defaultResolveAttachmentUrl, size = 'md' } = props
  const t = useI18n()
  const urls = useShownUrls(attachments, resolveAttachmentUrl)
  // Undefined means the dialog is closed. The address itself is kept, so the open picture does not
  // depend on the entry staying in the list.
  const [opened, setOpened] = useState<{ url: string; fileName?: string }>()
  return (
    <>
      <ul className="flex flex-wrap gap-2">
        {attachments.map((entry) => (
          <li key={entry.fileId} className="group relative">
            <Tile
              entry={entry}
              shown={urls[entry.fileId]}
              size={size}
              onOpen={(url) => setOpened({ url, fileName: entry.fileName })}
            />
            {props.onRemoveAttachment && (
              <QmButton
                size="icon"
                variant="secondary"
                aria-label={`${t(I18nKey.common.delete)} ${entry.fileName ?? ''}`.trimEnd()}
                className="absolute top-1 right-1 size-5 rounded-full sm:opacity-0 sm:focus-visible:opacity-100 sm:group-hover:opacity-100"
                leftSection={<X size={12} />}
                onClick={() => props.onRemoveAttachment?.(entry.fileId)}
              />
            )}
            {props.showFileName && (
              <p className={cn('mt-1 truncate text-muted-foreground text-xs', size === 'sm' ? 'w-20' : 'w-24')}>
                {entry.fileName || entry.fileId}
              </p>
            )}
          </li>
        ))}
      </ul>
      <Dialog open={opened !== undefined} onOpenChange={(open) => !open && setOpened(undefined)}>
        <DialogContent
          closeIconClassName="text-white hover:bg-white/20"
          className="h-[min(84vh,760px)] w-[min(92vw,1100px)] max-w-none border-none bg-black p-3"
        >
          <DialogTitle className="sr-only">{opened?.fileName || 'attachment'}</DialogTitle>
          <DialogDescription className="sr-only">{t(I18nKey.common.viewTheFile)}</DialogDescription>
          <img src={opened?.url} alt={opened?.fileName ?? ''} className="size-full object-contain" />
        </DialogContent>
      </Dialog>
    </>
  )
}
