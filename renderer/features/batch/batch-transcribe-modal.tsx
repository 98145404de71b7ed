/*
 * Shows the batch dialog: the file list on one side, the selected file's parameters on the other.
 * The state and its changes live in the batch store; this component adds what needs the user,
 * namely the file chooser, the question before a removal and the check before a start. Added paths
 * go through add, which lets one addition run at a time. A start goes through start, which hands
 * over to the store once all parameters are valid.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { showConfirm } from '@renderer/components/dialog/alert-dialog-provider'
import { QmModal } from '@renderer/components/dialog/qm-modal'
import type { FormEntry } from '@renderer/components/form/field-schema'
import { QmHelp } from '@renderer/components/frame/qm-help'
import { i18nT } from '@renderer/components/text/use-i18n'
import {
  useBatchTranscribeActions,
  useBatchTranscribeData,
  useBatchTranscribeStore,
} from '@renderer/features/batch/batch.store'
import { useTranscribeFormFields } from '@renderer/features/transcribe/fields/use-form-fields'
import type { TranscribeFormValues } from '@renderer/features/transcribe/values/form-values'
import { validateFormValuesByFields } from '@renderer/features/transcribe/values/validate-by-fields'
import { ipcAction } from '@renderer/ipc/action'
import { OBS_LOGGER } from '@renderer/services/log'
import { sendError, sendWarning } from '@renderer/utils/notification'
import { MEDIA_EXTENSIONS } from '@shared/constants/media-extensions'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'
import { useRef } from 'react'
import { FileList } from './file-list'
import { NoFileSelected, ParameterPanel } from './parameter-panel'

const TEXTS = I18nKey.transcription.batchTranscribe

function chooseFiles(): Promise<string[] | undefined> {
  const filters = [
    { name: i18nT(TEXTS.mediaFilter), extensions: [...MEDIA_EXTENSIONS.audio, ...MEDIA_EXTENSIONS.video] },
    { name: i18nT(TEXTS.allFilesFilter), extensions: ['*'] },
  ]
  return ipcAction.file.selectFiles({ multiple: true, filters })
}

async function removeAfterAsking(id: string): Promise<void> {
  // The store is read after the answer. Should the file be gone by then, removeFile finds no index
  // and does nothing.
  if (await showConfirm(I18nKey.confirm.removeCommon)) useBatchTranscribeStore.getState().actions.removeFile(id)
}

/** Nothing starts while any file has invalid parameters: those are marked, and the first of them is shown. */
async function start(fields: readonly FormEntry<TranscribeFormValues>[]): Promise<void> {
  // Read at the moment of the click, not from the last render, so that a quick second click sees
  // the isLoading set by the first.
  const { files, isLoading, actions } = useBatchTranscribeStore.getState()
  if (isLoading) {
    OBS_LOGGER.warn({
      event: 'batch.transcribe.start',
      message: 'Skipping duplicate start batch transcription operation',
    })
    return
  }
  // Every file is checked anew, whatever its status says, because that status may date from an
  // earlier start.
  const failing = files.filter(({ params }) => validateFormValuesByFields(fields, params).hasErrors)
  for (const file of files) {
    const isValid = !failing.includes(file)
    // Updates just the files whose mark is out of date. A file marked "configured" that now fails
    // gives false !== true and turns to "error"; one marked "error" that now passes gives true !==
    // false and is cleared.
    if (isValid !== (file.status === 'configured')) actions.updateFileParams(file.id, file.params, isValid)
  }
  if (failing[0]) {
    // The first in list order, so that its parameters are in the panel when the warning appears.
    actions.selectFile(failing[0].id)
    sendWarning(i18nT(TEXTS.messages.invalidParams, { count: failing.length }))
    return
  }
  // The store has logged the failure, and told the user.
  await actions.startBatchTranscription().catch(() => {})
}

export function BatchTranscribeModal() {
  const { opened, files, selectedFileId, isLoading, currentConcurrentSetting } = useBatchTranscribeData()
  const actions = useBatchTranscribeActions()
  // A ref blocks a second addition at once, without waiting for a render. It also covers the time
  // the file chooser is open, when the store has nothing to load yet.
  const isAdding = useRef(false)
  const selected = files.find(({ id }) => id === selectedFileId)
  // The range field depends on the length of the selected file, so the fields follow the
  // selection.
  const fields = useTranscribeFormFields({ fileDuration: selected?.duration })

  // Takes a function rather than paths, so that the chooser opens only after the check for a
  // running addition. Dropped files are already known and are simply returned.
  async function add(getPaths: () => Promise<string[] | undefined> | string[]): Promise<void> {
    const event = 'batch.transcribe.addFiles'
    if (isAdding.current || isLoading)
      return OBS_LOGGER.warn({ event, message: 'Skipping duplicate add files operation' })
    isAdding.current = true
    try {
      // A chooser that gives undefined counts as an empty choice.
      await actions.addFiles((await getPaths()) ?? [])
    } catch (error) {
      OBS_LOGGER.error({ event, message: 'Failed to add files', extra: { error: tryGetErrorMessage(error) } })
      sendError(TEXTS.messages.addFilesFailed)
    } finally {
      // Reset on failure too; otherwise one error would block further additions while the dialog
      // is mounted.
      isAdding.current = false
    }
  }

  const footer = (
    <>
      <div className="mr-auto flex items-center gap-2 text-muted-foreground text-sm">
        <QmHelp className="w-auto" label={TEXTS.concurrentLimit} tooltip={TEXTS.concurrentLimitHint} />
        <span className="font-medium text-foreground tabular-nums">{currentConcurrentSetting}</span>
      </div>
      <QmButton size="md" variant="outline" label={I18nKey.common.cancel} onClick={actions.closeModal} />
      <QmButton
        size="md"
        label={isLoading ? I18nKey.common.processing : TEXTS.startTranscription}
        loading={isLoading}
        disabled={files.length === 0}
        onClick={() => start(fields)}
      />
    </>
  )

  // The panel is keyed by file id, so selecting another file mounts a fresh one and no form state
  // passes from one file to the next.
  return (
    <QmModal
      withFooter
      withFooterBorder
      size="3xl"
      opened={opened}
      onClose={actions.closeModal}
      title={TEXTS.title}
      footer={footer}
      contentTestId="batch-transcribe-modal"
      bodyClassName="flex h-[70vh] overflow-hidden border-t p-0"
    >
      <FileList
        files={files}
        selectedFileId={selectedFileId}
        onSelect={actions.selectFile}
        onRemove={removeAfterAsking}
        onAddFiles={() => add(chooseFiles)}
        onFilesDropped={(paths) => add(() => paths)}
      />
      {selected ? (
        <ParameterPanel
          key={selected.id}
          file={selected}
          fileCount={files.length}
          fields={fields}
          onChange={actions.updateFileParams}
          onApplyToAll={actions.applyToAllFiles}
        />
      ) : (
        <NoFileSelected />
      )}
    </QmModal>
  )
}
