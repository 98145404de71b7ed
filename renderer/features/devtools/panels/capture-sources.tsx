/*
 * Lists capture sources by kind, with counts, logos and pictures, and loads a preview on request.
 * usePreviews keeps the image or error of a source under its uiSourceId, and both the row buttons
 * and the two shortcut buttons at the top go through its load. Rows read their entry back by the
 * same id, so an id has to be unique within the list.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { useI18n } from '@renderer/components/text/use-i18n'
import { ipcAction } from '@renderer/ipc/action'
import type { CaptureEngineSource } from '@shared/capture-engine/protocol'
import { I18nKey } from '@shared/i18n/keys'
import { Eye } from 'lucide-react'
import { useState } from 'react'
import { groupByKind, isSourcePreview, type SourcePreview, toDataUri } from './capture-engine-values'
import { CopyButton } from './copy-button'

const texts = I18nKey.devTools.captureEngine

type Previews = Record<string, { image?: SourcePreview; error?: string }>

/** Each answer lands under its own source, whichever was asked for last. */
function usePreviews() {
  const [previews, setPreviews] = useState<Previews>({})
  const [loading, setLoading] = useState<string>()

  async function load(id: string): Promise<void> {
    // Merges into the entry as it stands at that moment. Clearing just the error at the start
    // keeps an earlier image on show while a new one loads, and a failed answer leaves that image
    // above its message.
    const keep = (change: Previews[string]) => setPreviews((all) => ({ ...all, [id]: { ...all[id], ...change } }))
    setLoading(id)
    keep({ error: undefined })
    const answer = await ipcAction.captureEngine.debugPreviewSource(id)
    // An empty error text falls back to a general one. Text keys and the answer's own messages
    // both end up in error and go through t when shown.
    if (!answer.ok) keep({ error: answer.error || texts.previewFailed })
    else if (isSourcePreview(answer.data)) keep({ image: answer.data })
    else keep({ error: texts.previewMalformed })
    // A mark that has moved on is left alone: if A is asked for and then B, the answer for A is
    // stored under A, but loading stays at B until B answers.
    setLoading((current) => (current === id ? undefined : current))
  }

  return { previews, loading, load }
}

interface RowProps {
  source: CaptureEngineSource
  preview?: Previews[string]
  isLoading: boolean
  disabled: boolean
  onPreview: () => void
}

function SourceRow({ source, preview, isLoading, disabled, onPreview }: RowProps) {
  const t = useI18n()
  const { displayName: name, sourceKind, uiSourceId, thumbnail } = source
  // The preview's logo takes precedence; the one from the list is used until such a logo has come.
  const logo = preview?.image?.logo ?? source.logo
  return (
    <li className="space-y-2 rounded-md border px-3 py-2">
      <div className="flex items-center gap-2.5">
        {logo && (
          <img src={toDataUri(logo)} alt={t(texts.logoOf, { name })} className="size-5 shrink-0 object-contain" />
        )}
        <div className="min-w-0 flex-1">
          <p className="truncate text-sm">{name}</p>
          <p className="select-text text-muted-foreground text-xs">{`${sourceKind} · ${uiSourceId}`}</p>
        </div>
        <QmButton
          size="sm"
          variant="ghost"
          label={texts.preview}
          aria-label={`${t(texts.preview)}: ${name}`}
          leftSection={<Eye size={14} />}
          loading={isLoading}
          disabled={disabled}
          onClick={onPreview}
        />
        <CopyButton text={uiSourceId} isIcon />
      </div>
      {preview?.image ? (
        <img src={toDataUri(preview.image)} alt={t(texts.previewOf, { name })} className="max-h-72 rounded-md border" />
      ) : (
        thumbnail && (
          <img src={toDataUri(thumbnail)} alt={t(texts.thumbnailOf, { name })} className="max-h-24 rounded-md border" />
        )
      )}
      {preview?.error && <p className="text-destructive text-xs">{t(preview.error)}</p>}
    </li>
  )
}

/** What the engine can capture, with pictures. */
export function CaptureSources({ sources, disabled }: { sources: readonly CaptureEngineSource[]; disabled: boolean }) {
  const t = useI18n()
  const { previews, loading, load } = usePreviews()
  // The count tiles and the rows below share this order, so both start with screens when there are
  // any.
  const kinds = groupByKind(sources)

  // Picks the first source of a kind in the order received, not the grouped one. For w1 (window),
  // a1 and a2 (both app), the app button loads a1, and the screen button is disabled for want of
  // an id.
  const firstOf = (kind: CaptureEngineSource['sourceKind'], label: string) => {
    const id = sources.find(({ sourceKind }) => sourceKind === kind)?.uiSourceId
    return (
      <QmButton
        size="sm"
        variant="outline"
        label={label}
        disabled={disabled || !id || loading === id}
        onClick={() => void (id && load(id))}
      />
    )
  }

  return (
    <div className="space-y-2.5">
      <div className="flex flex-wrap items-center gap-2">
        <p className="min-w-0 flex-1 font-medium text-xs">{t(texts.totals)}</p>
        {firstOf('app', texts.appPicture)}
        {firstOf('screen', texts.screenPicture)}
      </div>
      <dl className="grid grid-cols-3 gap-2">
        {kinds.map(([kind, ofKind]) => (
          <div key={kind} className="rounded-md bg-muted px-3 py-2">
            <dt className="text-muted-foreground text-xs">{kind}</dt>
            <dd className="font-semibold tabular-nums">{ofKind.length}</dd>
          </div>
        ))}
      </dl>
      <ul className="space-y-2">
        {kinds.flatMap(([, ofKind]) =>
          ofKind.map((source) => (
            <SourceRow
              key={source.uiSourceId}
              source={source}
              preview={previews[source.uiSourceId]}
              isLoading={loading === source.uiSourceId}
              disabled={disabled}
              onPreview={() => void load(source.uiSourceId)}
            />
          )),
        )}
      </ul>
    </div>
  )
}
