import { QmButton } from '@renderer/components/button/qm-button'
import { useI18n } from '@renderer/components/text/use-i18n'
import { useConfigStore } from '@renderer/store/config.store'
import { getDownloadStoreState } from '@renderer/store/download.store'
import { showFailure } from '@renderer/utils/show-failure'
import { I18nKey } from '@shared/i18n/keys'
import { formatFileSize } from '@shared/models/manifest'
import { reloadDownloadedModels } from './requests/queue-model'

interface UnfinishedDownloadProps {
  /** The model's id or, of a translation model, its key. */
  model: string
  /** The element with the model's name. */
  titleId: string
  /** Of its files. */
  tags: string[]
  onDelete: () => Promise<unknown>
}

/** What a download that broke off has left on the disk, also before the last start, and the way to be rid of it. */
export function UnfinishedDownload({ model, titleId, tags, onDelete }: UnfinishedDownloadProps) {
  const t = useI18n()
  const bytes = useConfigStore(({ unfinishedDownloads }) => unfinishedDownloads[model])
  if (!bytes) return null

  async function remove() {
    await onDelete().finally(reloadDownloadedModels)
    getDownloadStoreState().actions.forgetHistory(tags)
  }
  return (
    <p className="flex items-center gap-2">
      {t(I18nKey.download.unfinished, { size: formatFileSize(bytes) })}
      <QmButton
        size="xs"
        variant="ghost"
        label={I18nKey.common.delete}
        aria-describedby={titleId}
        data-testid="unfinished-download-delete"
        onClick={() => remove().catch(showFailure)}
      />
    </p>
  )
}
