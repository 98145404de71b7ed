import type { LinkTask } from '@shared/link/task'
import type { LinkTaskError } from '@shared/link/task-error'
import { askDownloader } from '../downloader/ask-downloader'
import { toDownloadError } from '../downloader/errors'
import { answers, isRadio } from '../site-probes'

/** "away": nobody answers, so nobody knows. "unclear": the site answers, but shows no broadcast at the moment. */
export interface BroadcastState {
  is: 'live' | 'over' | 'away' | 'unclear'
  /** Its parts are listed anew all the time, the last minutes among them. */
  isListed?: boolean
  error?: LinkTaskError
}

const OVER = ['was_live', 'post_live', 'not_live']

/** What the site says of the broadcast now. */
export async function findBroadcastState(
  { id: taskId, url }: LinkTask,
  formatId: string,
  { signal, timeoutSeconds }: { signal: AbortSignal; timeoutSeconds: number },
): Promise<BroadcastState> {
  const options = ['--skip-download', '-f', formatId, '--print', '%(live_status)s %(duration)s %(protocol)s']
  const ended = await askDownloader({ taskId, url, options, signal, timeoutSeconds })
  const { exitCode, stdout } = ended
  const [status = '', duration, protocol = ''] = stdout.trim().split(' ')
  const isLive = exitCode === 0 && (status === 'is_live' || (/^https?$/.test(protocol) && (await isRadio(url, signal))))
  if (isLive) return { is: 'live', isListed: protocol.startsWith('m3u8') }
  // What has a length has an end. A site that says neither may only be out of order.
  if (exitCode === 0 && (OVER.includes(status) || Number(duration) > 0)) return { is: 'over' }
  return { is: (await answers(url, signal)) ? 'unclear' : 'away', error: toDownloadError(ended) }
}
