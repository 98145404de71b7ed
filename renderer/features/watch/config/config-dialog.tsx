/*
 * Edits a watched folder or adds a new one, on two tabs under one pair of buttons. What it was
 * opened for is read from the store once; the folder values then live in the dialog's state, while
 * the parameters stay in their form and are read through its handle. Saving goes to
 * saveWatchConfig, which also deals with the outcome, and closing compares the current values with
 * the first ones. A new folder can be added only after its parameters have been on the screen.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { useConfirm } from '@renderer/components/dialog/alert-dialog-provider'
import { QmModal } from '@renderer/components/dialog/qm-modal'
import { DISCARD_CHANGES } from '@renderer/components/dialog/question'
import type { FormHandle } from '@renderer/components/form/use-form'
import { Tabs, TabsContent, TabsList, TabsTrigger } from '@renderer/components/layout/tabs'
import { ScrollArea } from '@renderer/components/scroll/scroll-area'
import { useI18n } from '@renderer/components/text/use-i18n'
import type { TranscribeFormValues } from '@renderer/features/transcribe/values/form-values'
import { useWatchStore, useWatchStoreActions } from '@renderer/store/watch.store'
import { I18nKey } from '@shared/i18n/keys'
import { deepEqual } from '@shared/utils/deep-equal'
import { useRef, useState } from 'react'
import { FolderTab } from './folder-tab'
import { newFolderValues, storedFolderValues } from './folder-values'
import { ParamsTab } from './params-tab'
import { RulesBanner, RulesHelp, useRulesBanner } from './rules-banner'
import { saveWatchConfig } from './save-config'
import { getWatchTranscribeParams } from './watch-params'

const { watch } = I18nKey

type ConfigTab = 'folder' | 'params'

/** What the dialog was opened for. The store forgets that as soon as it closes. */
function readSubject() {
  // A snapshot and not a subscription, so later changes to the store do not overwrite what the
  // user is entering.
  const { configs, editingConfigId, preselectedFolderPath } = useWatchStore.getState()
  // Without an id, or with one that no longer exists, nothing is found and the dialog treats the
  // folder as a new one.
  const config = configs.find(({ id }) => id === editingConfigId)
  const folder = config ? storedFolderValues(config) : newFolderValues(preselectedFolderPath ?? '')
  return { editedId: config?.id, folder, params: getWatchTranscribeParams(config?.whisperParams) }
}

/** Serves one opening. */
export function ConfigDialog({ opened }: { opened: boolean }) {
  const t = useI18n()
  const confirm = useConfirm()
  const { closeConfigModal } = useWatchStoreActions()
  // Passed as a function, so it runs at the first rendering only. Each opening therefore needs a
  // new mount; a dialog that stayed mounted would keep its former subject.
  const [initial] = useState(readSubject)
  const isEditing = initial.editedId !== undefined
  const [folder, setFolder] = useState(initial.folder)
  // Null until the form has mounted, hence the optional calls below.
  const form = useRef<FormHandle<TranscribeFormValues>>(null)
  const [tab, setTab] = useState<ConfigTab>('folder')
  // Starts as true for an existing folder, which can be saved straight from the first tab.
  const [hasSeenParams, setHasSeenParams] = useState(isEditing)
  const [isSaving, setIsSaving] = useState(false)
  const banner = useRulesBanner()

  // Serves the tabs as well as the button, so a user who turns to the parameters by hand also gets
  // "Add Watch" in place of "Next".
  function show(next: ConfigTab) {
    setTab(next)
    if (next === 'params') setHasSeenParams(true)
  }

  async function handleSave() {
    // For a new folder the first press ends here. `show` sets the flag, so the next press goes on
    // to the saving.
    if (!hasSeenParams) return show('params')
    // A model that has been deleted since is missing there, and nobody would see it from here.
    if (form.current?.validate().hasErrors) show('params')
    // Reached even when the validation found errors: the tab has been turned, and saveWatchConfig
    // is left to refuse and report it.
    setIsSaving(true)
    // The first folder values go along, so that a changed scope can be told from a changed name.
    // The dialog is not closed here, and after a refusal it stays with all that was entered.
    await saveWatchConfig({ editedId: initial.editedId, initialFolder: initial.folder, folder, form: form.current })
    setIsSaving(false)
  }

  async function handleClose() {
    // The cancel button is disabled during saving, but the modal's own closing comes through here
    // too.
    if (isSaving) return
    // Compared by value, so an edit that was taken back is no change: "Calls" to "Phone" and back
    // to "Calls" closes without a question. Without a form handle the parameters count as
    // unchanged.
    const isChanged =
      !deepEqual(folder, initial.folder) || !deepEqual(form.current?.getValues() ?? initial.params, initial.params)
    // The question comes last, and only for an existing folder with changes. A new folder closes
    // at once, even when something was entered.
    if (isEditing && isChanged && !(await confirm(DISCARD_CHANGES))) return
    closeConfigModal()
  }

  // Both tabs have to stay mounted. Otherwise the form handle would be null while the folder tab
  // is shown, and saving or closing from there would miss the parameters.
  return (
    <QmModal
      withFooter
      withFooterBorder
      size="2xl"
      opened={opened}
      onClose={handleClose}
      title={isEditing ? watch.editWatchFolder : watch.addWatchFolder}
      desc={folder.folderPath && <span className="line-clamp-1 break-all">{folder.folderPath}</span>}
      titleRightSection={banner.isDismissed && <RulesHelp />}
      contentTestId="watch-config-modal-content"
      bodyClassName="flex h-[60vh] flex-col overflow-hidden p-0"
      footer={
        <>
          <QmButton
            size="md"
            variant="outline"
            label={I18nKey.common.cancel}
            disabled={isSaving}
            data-testid="watch-config-modal-cancel-button"
            onClick={handleClose}
          />
          <QmButton
            size="md"
            label={isEditing ? watch.save : hasSeenParams ? watch.addWatch : I18nKey.common.next}
            loading={isSaving}
            data-testid="watch-config-modal-confirm-button"
            onClick={handleSave}
          />
        </>
      }
    >
      <Tabs value={tab} onValueChange={show} className="flex min-h-0 flex-1 flex-col">
        <TabsList className="mx-6 shrink-0">
          <TabsTrigger value="folder" data-testid="watch-config-folder-tab">
            {t(watch.folderConfig)}
          </TabsTrigger>
          <TabsTrigger value="params" data-testid="watch-config-params-tab">
            {t(watch.transcribeParams)}
          </TabsTrigger>
        </TabsList>
        {/* Both stay, with all that was entered. */}
        <TabsContent keepMounted value="folder" className="min-h-0 flex-1">
          <ScrollArea className="h-full">
            <div className="space-y-5 px-6 py-4">
              {!banner.isDismissed && <RulesBanner onDismiss={banner.dismiss} />}
              <FolderTab values={folder} isEditing={isEditing} onChange={setFolder} />
            </div>
          </ScrollArea>
        </TabsContent>
        <TabsContent keepMounted value="params" className="min-h-0 flex-1">
          <ScrollArea className="h-full">
            <div className="px-6 py-4">
              <ParamsTab initialValues={initial.params} formRef={form} />
            </div>
          </ScrollArea>
        </TabsContent>
      </Tabs>
    </QmModal>
  )
}
