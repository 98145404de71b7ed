/*
 * Hands the shared starter an entry path and startup-error title.
 */
import { startChildWindow } from '@renderer/services/start-window'
import { I18nKey } from '@shared/i18n/keys'

void startChildWindow({ entryFile: 'windows/global/main.ts', title: I18nKey.startupError.windows.global })
