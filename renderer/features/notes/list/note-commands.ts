/*
 * Carries out what a user can do to a note from its menu: rename it, move it to another space, or
 * delete it with or without its file. Each command first gets what it needs from the user, then
 * changes the data, brings the list up to date and last sends a notice. Nothing is caught here, so
 * a failing step skips the success notice and rejects to the caller, who has to report it. Both
 * deletions pass through the same check of the task queue.
 */
import { showConfirm } from '@renderer/components/dialog/alert-dialog-provider'
import type { usePrompt } from '@renderer/components/dialog/prompt-dialog-provider'
import type { QuestionRequest } from '@renderer/components/dialog/question'
import { i18nT } from '@renderer/components/text/use-i18n'
import { spaceDisplayName } from '@renderer/features/spaces/space-name'
import { ipcDB } from '@renderer/ipc/db'
import { OBS_LOGGER } from '@renderer/services/log'
import { flushPendingSaves } from '@renderer/services/pending-saves'
import { useMediaStore } from '@renderer/store/media.store'
import { useSpaceStore } from '@renderer/store/space.store'
import { taskStateOfMedia } from '@renderer/store/tasks.store'
import { sendInfo, sendSuccess, sendWarning } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import type { LightMedia, Space } from '@shared/types/records'

const mediaActions = () => useMediaStore.getState().actions

export async function renameNote({ id, name }: LightMedia, prompt: ReturnType<typeof usePrompt>): Promise<void> {
  const { title, placeholder } = I18nKey.prompt.editTitle
  const answer = await prompt({ title, defaultValue: name, inputProps: { placeholder } })
  // A dismissed prompt and an emptied title both end here, so a note cannot lose its name this
  // way.
  if (!answer) return
  OBS_LOGGER.debug({ event: 'note_menu.rename', message: '[EDIT_TITLE] title', context: { mediaId: id } })
  await ipcDB.media.updateName(id, answer)
  // The reload has to wait for the write, or the list could come back with the old name.
  await mediaActions().loadList()
  sendSuccess(I18nKey.success.modifySuccess, { variant: 'hud' })
}

export async function moveNoteToSpace({ id }: LightMedia, space: Space): Promise<void> {
  const context = { mediaId: id, spaceId: space.id }
  OBS_LOGGER.info({ event: 'note_menu.move', message: '[LIST_CONTEXT_MENU] Moving media to space:', context })
  await useSpaceStore.getState().actions.moveDataToSpace('media', id, space.id)
  // The search is cleared before the reload, so the list that comes back is not narrowed by the
  // old text.
  mediaActions().setSearchListVal('')
  await mediaActions().loadList()
  sendSuccess(i18nT(I18nKey.space.messages.moveToSpaceSuccess, { spaceName: spaceDisplayName(space, i18nT) }))
}

/**
 * Returns true when a task stands in the way, and has then already told the user why. Any state
 * other than 'waiting' gets the text for a running task.
 */
function refusesDeletion(mediaId: number): boolean {
  const state = taskStateOfMedia(mediaId)
  if (state) sendWarning(state === 'waiting' ? I18nKey.warning.deleteWaitingTask : I18nKey.warning.deleteRunningTask)
  return Boolean(state)
}

/** The queue is asked again afterwards, since the question may stay open for long. */
async function mayDelete(mediaId: number, question: QuestionRequest) {
  if (refusesDeletion(mediaId)) return false
  if (!(await showConfirm({ ...question, actionButtonVariant: 'destructive' }))) return false
  // Saves still pending are written while the note exists. This takes time too, so the second look
  // at the queue comes after it, directly before the caller deletes.
  await flushPendingSaves()
  return !refusesDeletion(mediaId)
}

export async function deleteNote(media: LightMedia): Promise<void> {
  const question = { ...I18nKey.confirm.removeMedia, subject: [media.name], actionButton: I18nKey.common.delete }
  if (!(await mayDelete(media.id, question))) return
  await mediaActions().removeListItem(media)
  sendSuccess(I18nKey.success.deleteSuccess, { variant: 'hud' })
}

export async function deleteNoteWithFile(media: LightMedia): Promise<void> {
  const subject = [media.name, media.filePath]
  const question = { ...I18nKey.confirm.removeMediaWithFile, subject, actionButton: I18nKey.common.deleteWithFile }
  if (!(await mayDelete(media.id, question))) return
  // The reply tells what became of the file, which may have stayed although the note is gone. That
  // is why the notice depends on it, and why the path shown is the one from the reply.
  const { file, filePath } = await ipcDB.media.removeWithFile(media.id)
  await mediaActions().loadList()
  const { fileKept, fileShared, fileChanged } = I18nKey.transcription.list
  if (file === 'kept') sendWarning(i18nT(fileKept, { path: filePath }))
  else if (file === 'shared') sendInfo(i18nT(fileShared, { path: filePath }))
  else if (file === 'changed') sendInfo(i18nT(fileChanged, { path: filePath }))
  else sendSuccess(I18nKey.success.deleteSuccess, { variant: 'hud' })
}
