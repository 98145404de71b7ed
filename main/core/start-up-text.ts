import { app } from '@platform'
import type { StartUpTexts } from '@shared/i18n/en/start-up'
import { getI18nTexts } from '@shared/i18n/shell-texts'

/** What start-up has to tell while no page can. `path` is the file or folder that it is about. */
export function startUpText(name: keyof StartUpTexts, path = ''): string {
  return getI18nTexts(app.getLocale().replace(/-.*/, '')).startUp[name].replace('{{path}}', () => path)
}
