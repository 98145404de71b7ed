import { appLanguage } from '@main/core/language'
import { notification } from '@platform'
import { getI18nTexts } from '@shared/i18n/shell-texts'

/** Tells that a text could not be typed, when nothing of ours on the screen can. */
export async function notifyCopied(): Promise<void> {
  const body = getI18nTexts(appLanguage.current).backend.errors.textNotTyped
  await notification.show({ title: 'Quillmere', body })
}
