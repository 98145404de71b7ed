import { app } from '@platform'
import { type StartUpTexts, systemTexts } from '@shared/i18n/system-texts'

/** What start-up has to tell while no page can. `path` is the file or folder that it is about. */
export function startUpText(name: keyof StartUpTexts, path = ''): string {
  return systemTexts(app.getLocale()).startUp[name].replace('{{path}}', () => path)
}
