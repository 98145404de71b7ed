/*
 * Picks the words for the file chooser and for trouble at start-up by locale. The two imports of
 * each language are joined into one entry of a table, and systemTexts looks that entry up by the
 * part of the locale before the first hyphen. So "zh-CN" gives Chinese, while "pt-BR" finds no
 * entry and gives English.
 */
import { fileChooser as deFileChooser } from './de/file-chooser'
import { startUp as deStartUp } from './de/start-up'
import { fileChooser as enFileChooser } from './en/file-chooser'
import { startUp as enStartUp } from './en/start-up'
import { fileChooser as esFileChooser } from './es/file-chooser'
import { startUp as esStartUp } from './es/start-up'
import { fileChooser as frFileChooser } from './fr/file-chooser'
import { startUp as frStartUp } from './fr/start-up'
import { fileChooser as jaFileChooser } from './ja/file-chooser'
import { startUp as jaStartUp } from './ja/start-up'
import { fileChooser as koFileChooser } from './ko/file-chooser'
import { startUp as koStartUp } from './ko/start-up'
import { fileChooser as ruFileChooser } from './ru/file-chooser'
import { startUp as ruStartUp } from './ru/start-up'
import { fileChooser as zhFileChooser } from './zh/file-chooser'
import { startUp as zhStartUp } from './zh/start-up'

/**
 * Taken from the English object, so a key added there is required of the other languages too.
 */
export type FileChooserTexts = typeof enFileChooser
export type StartUpTexts = typeof enStartUp

interface SystemTexts {
  fileChooser: FileChooserTexts
  startUp: StartUpTexts
}

/**
 * Stands apart from the table because it is also the fallback for a locale without an entry.
 */
const en: SystemTexts = { fileChooser: enFileChooser, startUp: enStartUp }

/**
 * Keys are bare lower-case codes and the lookup does not change case, so "DE" gives English.
 */
const TEXTS: Record<string, SystemTexts> = {
  en,
  de: { fileChooser: deFileChooser, startUp: deStartUp },
  es: { fileChooser: esFileChooser, startUp: esStartUp },
  fr: { fileChooser: frFileChooser, startUp: frStartUp },
  ja: { fileChooser: jaFileChooser, startUp: jaStartUp },
  ko: { fileChooser: koFileChooser, startUp: koStartUp },
  ru: { fileChooser: ruFileChooser, startUp: ruStartUp },
  zh: { fileChooser: zhFileChooser, startUp: zhStartUp },
}

/**
 * What is said by the system's side: the built-in file chooser, and whatever goes wrong while no page has told the
 * user's choice of a language.
 */
export const systemTexts = (locale: string): SystemTexts => TEXTS[locale.split('-')[0] ?? ''] ?? en
