import { i18nT } from '@renderer/components/text/use-i18n'
import { I18nKey } from '@shared/i18n/keys'
import { getFileNameByPath } from './file-name'
import { sendError } from './notification'

/** For a file that is empty, damaged, no media at all, or a video without sound. */
export function sayFileIsUnreadable(filePath: string): void {
  const title = i18nT(I18nKey.error.noSoundInFile, { name: getFileNameByPath(filePath) })
  sendError(I18nKey.error.convertFfmpegFailed, { title })
}
