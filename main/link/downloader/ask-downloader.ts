import { OBS_LOGGER } from '@main/core/logger'
import { linkConfigService } from '@main/network/link-config.service'
import { tryGetErrorMessage } from '@shared/log/errors'
import { applyRequestOptions } from './options'
import { type DownloaderCall, type DownloaderEnd, runDownloader } from './run-downloader'

/** What the downloader says to somebody at a terminal would be the first line of every failure. */
const INPUT_PROMPT = /^Reading URLs from STDIN.*\s*/

export interface LinkRequest extends Omit<DownloaderCall, 'args' | 'input'> {
  taskId: string
  url: string
  /** What is wanted of the link, beyond what every run needs. */
  options: readonly string[]
}

/** Runs the downloader on a link, with the user's proxy, and the browser session that the task has. */
export async function askDownloader({ taskId, url, options, ...call }: LinkRequest): Promise<DownloaderEnd> {
  const args = [...options]
  const config = await linkConfigService.getRuntimeDownloadConfig()
  const session = linkConfigService.getTaskBrowserSession(taskId)
  const cleanUp = await applyRequestOptions(args, config, session, 'LINK_TRANSCRIPTION')
  try {
    // There, a link is never read as an option either.
    const ended = await runDownloader({ ...call, args: [...args, '--batch-file', '-'], input: `${url}\n` })
    return { ...ended, stderr: ended.stderr.replace(INPUT_PROMPT, '') }
  } finally {
    await cleanUp?.().catch((error) =>
      OBS_LOGGER.warn({
        event: 'link-transcription.proxy-config.cleanup-failed',
        context: { url },
        extra: { error: tryGetErrorMessage(error) },
      }),
    )
  }
}
