/*
 * Renders the settings page for speech models: where they are stored, how to import or download
 * them, and the general download fields below. The folder path and the missing-folder flag come
 * from the config store, while the tabs and their entries come from useSettingModelOptions.
 * Choosing a tab updates state in that hook, which changes the description and the list in the
 * same render. The Other tab has cards of its own, and the remaining tabs share one list
 * component.
 */
import { QmTooltipButton } from '@renderer/components/button/qm-tooltip-button'
import { QmSegmentedControl } from '@renderer/components/choice/qm-segmented-control'
import { FormNotice } from '@renderer/components/form/form-notice'
import { QmFile } from '@renderer/components/input/qm-file'
import { SettingSection } from '@renderer/components/layout/setting-section'
import { useI18n } from '@renderer/components/text/use-i18n'
import { CONFIG } from '@renderer/config/config'
import { ModelTab } from '@renderer/config/model-rules'
import { reloadDownloadedModels } from '@renderer/features/downloads/requests/queue-model'
import { useConfigStore } from '@renderer/store/config.store'
import { cn } from '@renderer/utils/cn'
import { showFailure } from '@renderer/utils/show-failure'
import { I18nKey } from '@shared/i18n/keys'
import { FileInput, FolderCog } from 'lucide-react'
import { useEffect } from 'react'
import { onChangeModelLocation } from './change-model-location'
import { DownloadSettingFields } from './download-setting-fields'
import { importModel } from './model-commands'
import { OtherModelCards } from './other-model-cards'
import { SettingModelItems } from './setting-model-items'
import { useSettingModelOptions } from './use-setting-model-options'

/**
 * These are translation keys, not texts. Some go through t here, others are handed on as they are
 * to components that take a label or a title.
 */
const { downloads, transcription } = I18nKey.settings

function ModelLibrary() {
  const t = useI18n()
  // One selector per field, so that a change to some other setting does not render the whole
  // library again.
  const modelSaveLocation = useConfigStore((config) => config.modelSaveLocation)
  const isFolderMissing = useConfigStore((config) => config.isModelFolderMissing)
  // tabModelList is worked out for the Other tab as well, but is not rendered there, because
  // OtherModelCards takes no list from here.
  const { tabOptions, modelTab, modelTabDescription, tabModelList, onModelTabChange } = useSettingModelOptions()
  // Files may have been put into the folder, or taken out, by hand.
  useEffect(() => void reloadDownloadedModels().catch(showFailure), [])

  // A failed import goes to showFailure, as the click handler has nobody to await it. The
  // description is cut to three lines on every tab but Official, and the speaker diarization card
  // is asked for only when CONFIG.isDev is set.
  return (
    <div className="space-y-3">
      <QmFile
        directory
        isMultiline
        label={transcription.modelSaveLocation}
        labelSuffix={<FolderCog size={16} className="text-muted-foreground" />}
        value={modelSaveLocation}
        onChange={onChangeModelLocation}
        valueButtonTestId="settings-download-model-path-button"
        modifyButtonTestId="settings-download-model-modify-button"
      />
      {isFolderMissing && <FormNotice>{t(I18nKey.warning.modelFolderMissing)}</FormNotice>}
      <div className="flex items-center justify-between gap-4">
        <p className="text-muted-foreground text-xs">
          {t(CONFIG.isWindows ? downloads.windowsManualImportHint : I18nKey.download.import.hint)}
        </p>
        <QmTooltipButton
          size="sm"
          variant="outline"
          leftSection={<FileInput size={14} />}
          label={I18nKey.download.import.fromFile}
          tooltip={I18nKey.download.import.moveNote}
          onClick={() => importModel().catch(showFailure)}
        />
      </div>
      <QmSegmentedControl
        hideLabel
        label={transcription.modelKind}
        data={tabOptions}
        value={modelTab}
        onChange={onModelTabChange}
      />
      <p className={cn('text-muted-foreground text-xs', modelTab !== ModelTab.Official && 'line-clamp-3')}>
        {modelTabDescription}
      </p>
      {modelTab === ModelTab.Other ? (
        <OtherModelCards showSpeakerDiarizationModel={CONFIG.isDev} />
      ) : (
        <SettingModelItems models={tabModelList} />
      )}
    </div>
  )
}

/**
 * The store subscriptions, the tab state and the reload on mount live inside ModelLibrary, so
 * switching tabs there does not render the general download fields again.
 */
export function SettingDownload() {
  return (
    <div className="space-y-6">
      <SettingSection title={transcription.modelLibrary}>
        <ModelLibrary />
      </SettingSection>
      <SettingSection title={downloads.generalSection}>
        <DownloadSettingFields />
      </SettingSection>
    </div>
  )
}
