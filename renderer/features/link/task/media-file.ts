import { usePageActiveEffect } from '@renderer/components/layout/page-activity'
import { ipcAction } from '@renderer/ipc/action'
import { localServer } from '@renderer/utils/media-url'
import { sendError } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import { LINK_TRANSCRIPTION_START_TRANSCRIPTION_ERROR_MESSAGE } from '@shared/link/task'
import { toPageAddress } from '@shared/page-address'
import { LinkTranscriptionTaskStatus as Status } from '@shared/types/record-status'
import { useState } from 'react'
import type { LinkTaskInfo } from './task-info'

/** Between the tests of a file that may just be being put in place. */
const FILE_EXISTS_RETRY_DELAYS_MS = [120, 240, 480]

const normalizeDownloadedFilePath = (path?: string | null) => path?.trim() ?? ''

export async function checkLinkDownloadedFileExists(path?: string | null): Promise<boolean> {
  const filePath = normalizeDownloadedFilePath(path)
  return filePath !== '' && ipcAction.file.exists(filePath)
}

/** So the main process says it when an operation needs a file that is gone. */
export const isDownloadedFileMissingError = (error: unknown): boolean =>
  error instanceof Error &&
  error.message === LINK_TRANSCRIPTION_START_TRANSCRIPTION_ERROR_MESSAGE.DOWNLOADED_FILE_NOT_FOUND

export const tellThatFileIsMissing = () => sendError(I18nKey.linkTranscription.downloadedFileMissing.toast)

const sleep = (ms: number) => new Promise<void>((resolve) => setTimeout(resolve, ms))

/** Neither available nor missing until a test has answered. Tested anew whenever the page is shown. */
export function useDownloadedFileAvailability(path?: string | null) {
  const filePath = normalizeDownloadedFilePath(path)
  const [exists, setExists] = useState<boolean>()

  usePageActiveEffect(() => {
    const run = { hasEnded: false }
    setExists(undefined)
    void (async () => {
      if (!filePath) return
      for (const delay of [0, ...FILE_EXISTS_RETRY_DELAYS_MS]) {
        if (delay) await sleep(delay)
        if (run.hasEnded) return
        const isThere = await checkLinkDownloadedFileExists(filePath).catch(() => false)
        if (run.hasEnded) return
        if (isThere) return setExists(true)
      }
      setExists(false)
    })()
    return () => {
      run.hasEnded = true
    }
  }, [filePath])

  return { filePath, isAvailable: exists === true, isMissing: filePath !== '' && exists === false }
}

/** Whether a task has lost the file that it should have by now, and what is known of that file. */
export function useTaskFile({ status, downloadedFilePath }: Pick<LinkTaskInfo, 'status' | 'downloadedFilePath'>) {
  const file = useDownloadedFileAvailability(downloadedFilePath)
  const isExpected = status === Status.Completed || status === Status.PrepareTranscription
  return { ...file, isExpected, isGone: isExpected && (file.filePath === '' || file.isMissing) }
}

/** Pages reach no foreign address, so the local server fetches pictures for them. */
export function resolveLinkTranscriptionThumbnailUrl(thumbnail?: string | null): string | undefined {
  const address = thumbnail?.replace(/^http:\/\//, 'https://')
  if (!address) return undefined
  return /^https?:\/\//i.test(address) ? toPageAddress(localServer.getLinkTranscriptionThumbnailUrl(address)) : address
}

/** The picture's address until it has failed to load, and whether it is there. */
export function useThumbnail(thumbnail?: string | null) {
  const src = resolveLinkTranscriptionThumbnailUrl(thumbnail)
  const [outcome, setOutcome] = useState<{ src?: string; isLoaded: boolean }>()
  const settled = outcome?.src === src ? outcome : undefined
  return {
    src: settled?.isLoaded === false ? undefined : src,
    isLoaded: settled?.isLoaded === true,
    onLoad: () => setOutcome({ src, isLoaded: true }),
    onError: () => setOutcome({ src, isLoaded: false }),
  }
}
