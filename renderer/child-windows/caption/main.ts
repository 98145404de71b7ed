/*
 * Starts the caption window; nothing here waits for the result.
 */
import { startChildWindow } from '@renderer/services/start-window'
import { I18nKey } from '@shared/i18n/keys'

void startChildWindow({ entryFile: 'child-windows/caption/main.ts', title: I18nKey.startupError.windows.caption })
