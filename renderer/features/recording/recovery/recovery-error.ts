import { I18nKey } from '@shared/i18n/keys'

const KEY = /^(error|watch|recording)\.[a-zA-Z0-9_.-]+$/
const { errors } = I18nKey.recording

/** How systems put it, and what it means to the user. */
const CAUSES: [signs: string[], key: string][] = [
  [
    ['eacces', 'eperm', 'erofs', 'permission denied', 'operation not permitted', 'read-only file system'],
    errors.saveDirectoryNoPermission,
  ],
  [['enotdir', 'not a directory', 'file already exists, mkdir'], errors.saveDirectoryNotFolder],
  [['enospc', 'no space left on device', 'disk full', 'not enough space'], errors.storageFull],
]

/** Says in the user's words why a recording could not be saved. */
export function mapRecordingRecoveryErrorToI18nKey(message?: string | null): string {
  if (!message) return I18nKey.error.recordSaveFailed
  if (KEY.test(message)) return message
  const text = message.toLowerCase()
  const cause = CAUSES.find(([signs]) => signs.some((sign) => text.includes(sign)))
  return cause?.[1] ?? I18nKey.error.recordSaveFailed
}
