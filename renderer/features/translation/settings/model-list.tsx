/*
 * Lists the Opus-MT catalogue for one model type and gives each row the action that fits its
 * state. A row reads two stores: the download store for running, waiting and failed work, and the
 * translation store for what is installed. From these it shows progress with a cancel button, a
 * delete button, a download button, or a note that the pair is not offered. A click passes the
 * row's model to a function from model-downloads, and the row redraws when the stores change.
 */
import { QmButton, type QmButtonProps } from '@renderer/components/button/qm-button'
import { Progress } from '@renderer/components/display/progress'
import { QmTooltip } from '@renderer/components/overlay/qm-tooltip'
import { useI18n } from '@renderer/components/text/use-i18n'
import { CONFIG } from '@renderer/config/config'
import {
  buildDownloadProgressSnapshot,
  calculateOpusMTWeightedProgress,
} from '@renderer/features/downloads/translation-groups'
import { UnfinishedDownload } from '@renderer/features/downloads/unfinished-download'
import { ipcAction } from '@renderer/ipc/action'
import { useDownloadStore } from '@renderer/store/download.store'
import { useTranslationStore } from '@renderer/store/translation.store'
import { showFailure } from '@renderer/utils/show-failure'
import { I18nKey } from '@shared/i18n/keys'
import {
  ALL_OPUS_MT_MODELS,
  isOpusMtPublished,
  isSameOpusModel,
  type OpusMTType,
  type OpusMtCatalogueEntry,
  type OpusMtModelInfo,
  toModelKey,
} from '@shared/translation/opus-mt'
import { useId } from 'react'
import { opusMtTitle } from '../service/model-title'
import { cancelModel, deleteModel, downloadModel, tagsOfModel } from './model-downloads'

const { opusMT } = I18nKey.translation

/** Why its last download broke off, if it did. The toast is soon gone, and a long download is seldom watched. */
const useFailure = (model: OpusMtModelInfo) =>
  useDownloadStore(({ history }) => {
    // A model is several files, each downloaded under its own tag. History can hold more than one
    // attempt per tag, so findLast takes the latest: a file that failed and later succeeded no
    // longer counts as failed. A tag that was never tried gives undefined.
    const lastAttempts = tagsOfModel(model).map((tag) => history.findLast(({ task }) => task.tag === tag))
    const failed = lastAttempts.find((attempt) => attempt?.status === 'failed')
    // The recorded reason wins, and the general message key stands in when none was stored. With
    // no failed file the result is undefined, which hides the line in the row.
    return failed && (failed.reason ?? I18nKey.error.downloadFailed)
  })

/** Its percentage while it downloads or waits to, else nothing. */
function useDownloadProgress(model: OpusMtModelInfo): number | undefined {
  return useDownloadStore(({ running, waiting, progress, history }) => {
    const tags = tagsOfModel(model)
    // One file at work or in the queue is enough to count the whole model as downloading. The
    // undefined returned otherwise differs from 0, which is a download that has just begun.
    if (![...running, ...waiting].some(({ tag }) => tags.includes(tag))) return undefined
    const snapshot = buildDownloadProgressSnapshot(tags, progress, history)
    // The files are weighted by model and type instead of averaged evenly, so the row shows one
    // figure for all its tags.
    return calculateOpusMTWeightedProgress(model.model, model.type, tags, snapshot)
  })
}

function ModelRow({ entry, type }: { entry: OpusMtCatalogueEntry; type: OpusMTType }) {
  const t = useI18n()
  const titleId = useId()
  const model = { model: entry.model, type }
  const progress = useDownloadProgress(model)
  const failure = useFailure(model)
  const isDownloaded = useTranslationStore(({ opusMTModelDownloaded }) =>
    opusMTModelDownloaded.some((known) => isSameOpusModel(known, model)),
  )
  // The look is spread before onClick, so a caller can change the label and variant but not the
  // handler. A rejected action ends in showFailure instead of an unhandled rejection.
  const button = (name: string, act: (model: OpusMtModelInfo) => Promise<unknown>, look: QmButtonProps) => (
    <QmButton
      size="sm"
      className="min-w-22"
      aria-describedby={titleId}
      data-testid={`translation-model-${name}`}
      {...look}
      onClick={() => act(model).catch(showFailure)}
    />
  )

  function action() {
    // The order of these checks decides what a row offers. Progress comes first and is compared
    // with undefined, because at 0 a plain truth test would hide the cancel button. An installed
    // model comes before the published check, so it can be deleted even when the configured hub
    // does not offer it.
    if (progress !== undefined) {
      return (
        <>
          <Progress value={progress} aria-label={opusMtTitle(entry.model)} className="w-32" />
          <span className="w-9 text-right text-muted-foreground text-xs tabular-nums">{progress}%</span>
          {button('cancel', cancelModel, { variant: 'careful', label: I18nKey.common.cancel })}
        </>
      )
    }
    if (isDownloaded) return button('delete', deleteModel, { variant: 'destructive', label: I18nKey.common.delete })
    // Whether a pair is offered depends on the configured address, so the same entry can be
    // downloadable from one mirror and not from another.
    if (isOpusMtPublished(entry.model, CONFIG.opusMtUrl)) {
      return button('download', downloadModel, { variant: 'outline', label: I18nKey.common.download })
    }
    return (
      <span className="flex items-center gap-1.5 text-muted-foreground text-xs">
        {t(opusMT.notPublished)}
        <QmTooltip tooltip={opusMT.notPublishedTip} />
      </span>
    )
  }

  return (
    <li
      aria-labelledby={titleId}
      data-testid="translation-model"
      data-model={entry.model}
      className="flex min-h-12 items-center gap-3 rounded-lg border bg-card px-3 py-2"
    >
      <div className="min-w-0 flex-1">
        <p id={titleId} className="truncate font-medium text-sm">
          {opusMtTitle(entry.model)}
        </p>
        <p className="text-muted-foreground text-xs">
          {t(I18nKey.common.approximate)} {entry.size[type]}
        </p>
        {failure && progress === undefined && !isDownloaded && <p className="text-destructive text-xs">{t(failure)}</p>}
        {progress === undefined && !isDownloaded && (
          <div className="text-muted-foreground text-xs">
            <UnfinishedDownload
              model={toModelKey(model)}
              titleId={titleId}
              tags={tagsOfModel(model)}
              onDelete={() => ipcAction.translation.deleteModel(model)}
            />
          </div>
        )}
      </div>
      {action()}
    </li>
  )
}

/**
 * The model name is the key, so changing the type keeps the rows mounted and only makes them look
 * up another variant.
 */
export function SettingTranslationItems({ type }: { type: OpusMTType }) {
  return (
    <ul className="space-y-2">
      {ALL_OPUS_MT_MODELS.map((entry) => (
        <ModelRow key={entry.model} entry={entry} type={type} />
      ))}
    </ul>
  )
}
