/*
 * Moves the user to another space after a precheck that counts the work in the way. Link tasks are
 * looked at first and end the attempt whatever the user answers; running watch tasks need the
 * user's consent. Failures on the way end in a warning, so callers need not catch anything.
 */
import { useConfirm } from '@renderer/components/dialog/alert-dialog-provider'
import { useI18n } from '@renderer/components/text/use-i18n'
import { ROUTER_PATH } from '@renderer/config/router-path'
import { OBS_LOGGER } from '@renderer/services/log'
import { useLinkTranscriptionStore } from '@renderer/store/link.store'
import { useSpaceActionsSelector } from '@renderer/store/space.store'
import { sendWarning } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import { tryGetErrorMessage } from '@shared/log/errors'
import { navigate } from 'wouter/use-browser-location'

const { switchConfirm, messages } = I18nKey.space

/**
 * Changes the space, and first asks about the files from watched folders that this would stop. Links at work hold the
 * change up, and the user may go and see to them: `onLeave` is called before that.
 */
export function useChooseSpace(onLeave: () => void): (spaceId: number) => Promise<void> {
  const t = useI18n()
  const confirm = useConfirm()
  const { precheckSpaceSwitch, switchSpace } = useSpaceActionsSelector()
  // Read once without subscribing, so changes in the link store do not render the caller again.
  const { clearSelection, setOverviewFilterType } = useLinkTranscriptionStore.getState().actions

  async function offerLinks(count: number): Promise<void> {
    const wantsLinks = await confirm({
      title: switchConfirm.linkBlockedTitle,
      body: t(switchConfirm.linkBlockedBody, { count }),
      cancelButton: switchConfirm.stayInCurrentSpace,
      actionButton: switchConfirm.goHandleLinkTasks,
    })
    if (!wantsLinks) return
    // Set before the page opens, so that it starts with the running tasks and no old selection.
    clearSelection()
    setOverviewFilterType('running')
    onLeave()
    navigate(ROUTER_PATH.LinkTranscription)
  }

  async function choose(spaceId: number): Promise<void> {
    const precheck = await precheckSpaceSwitch(spaceId)
    // With 2 link tasks and 1 watch task, just the question about links appears.
    if (precheck.linkBlockingTaskCount > 0) return offerLinks(precheck.linkBlockingTaskCount)
    const isAtWork = precheck.watchRunningTaskCount > 0
    // The question is skipped when nothing is running.
    const mayStop =
      !isAtWork ||
      (await confirm({
        title: switchConfirm.watchBlockedTitle,
        body: t(switchConfirm.watchBlockedBody, { count: precheck.watchRunningTaskCount }),
        cancelButton: switchConfirm.stayInCurrentSpace,
        actionButton: switchConfirm.stopAndSwitch,
      }))
    if (!mayStop) return
    // Hands on the same precheck that the user's answer was based on.
    const result = await switchSpace(spaceId, { precheck, stopWatchTaskIds: precheck.watchRunningTaskIds })
    // An expected refusal comes back as a result with its own text key, while a thrown error is
    // logged and gets the general warning below.
    if ('errorKey' in result) sendWarning(result.errorKey)
  }

  return (spaceId) =>
    choose(spaceId).catch((error) => {
      const extra = { error: tryGetErrorMessage(error) }
      OBS_LOGGER.error({ event: 'space.switch', message: 'Unexpected error while switching space', extra })
      sendWarning(messages.switchFailed)
    })
}
