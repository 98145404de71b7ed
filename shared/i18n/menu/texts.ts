import { backend } from '@shared/i18n/en/backend'
import { menu } from '@shared/i18n/en/menu'
import * as de from './de'
import * as es from './es'
import * as fr from './fr'
import * as ja from './ja'
import * as ko from './ko'
import * as ru from './ru'
import type { BackendTexts, MenuTexts } from './shape'
import * as zh from './zh'

export interface ShellTexts {
  menu: MenuTexts
  backend: BackendTexts
}

const en: ShellTexts = { menu, backend }
const TEXTS = new Map<string, ShellTexts>(Object.entries({ en, zh, fr, es, ru, de, ja, ko }))

/** The texts of menus and tray. The code must match exactly: "zh-CN" gives English, like any unknown code. */
export function getI18nTexts(language: string): ShellTexts {
  return TEXTS.get(language) ?? en
}
