import * as de from './de/shell'
import * as en from './en/shell'
import * as es from './es/shell'
import * as fr from './fr/shell'
import * as ja from './ja/shell'
import * as ko from './ko/shell'
import * as ru from './ru/shell'
import * as zh from './zh/shell'

export type ShellTexts = typeof en
export type MenuTexts = ShellTexts['menu']

const TEXTS = new Map<string, ShellTexts>(Object.entries({ de, en, es, fr, ja, ko, ru, zh }))

/**
 * What is said without a page: menus, questions of the main process, the built-in file chooser. The code must match
 * exactly: "zh-CN" gives English, like any unknown code.
 */
export function getI18nTexts(language: string): ShellTexts {
  return TEXTS.get(language) ?? en
}
