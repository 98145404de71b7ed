import { backend as deBackend } from './de/backend'
import { menu as deMenu } from './de/menu'
import { signInQuestion as deQuestion } from './de/sign-in-question'
import { backend as enBackend } from './en/backend'
import { menu as enMenu } from './en/menu'
import { signInQuestion as enQuestion } from './en/sign-in-question'
import { backend as esBackend } from './es/backend'
import { menu as esMenu } from './es/menu'
import { signInQuestion as esQuestion } from './es/sign-in-question'
import { backend as frBackend } from './fr/backend'
import { menu as frMenu } from './fr/menu'
import { signInQuestion as frQuestion } from './fr/sign-in-question'
import { backend as jaBackend } from './ja/backend'
import { menu as jaMenu } from './ja/menu'
import { signInQuestion as jaQuestion } from './ja/sign-in-question'
import { backend as koBackend } from './ko/backend'
import { menu as koMenu } from './ko/menu'
import { signInQuestion as koQuestion } from './ko/sign-in-question'
import { backend as ruBackend } from './ru/backend'
import { menu as ruMenu } from './ru/menu'
import { signInQuestion as ruQuestion } from './ru/sign-in-question'
import { backend as zhBackend } from './zh/backend'
import { menu as zhMenu } from './zh/menu'
import { signInQuestion as zhQuestion } from './zh/sign-in-question'

// The English records give the shape, so a language that lacks or adds a key does not compile.
export type MenuTexts = typeof enMenu
export type BackendTexts = typeof enBackend

/** Asked when a link wants to sign the user in and nobody expected it. */
export interface SignInQuestion {
  message: string
  detail: string
  buttons: [signIn: string, cancel: string]
}

export interface ShellTexts {
  menu: MenuTexts
  backend: BackendTexts
  signInQuestion: SignInQuestion
}

const en: ShellTexts = { menu: enMenu, backend: enBackend, signInQuestion: enQuestion }

const TEXTS = new Map<string, ShellTexts>(
  Object.entries({
    en,
    zh: { menu: zhMenu, backend: zhBackend, signInQuestion: zhQuestion },
    fr: { menu: frMenu, backend: frBackend, signInQuestion: frQuestion },
    es: { menu: esMenu, backend: esBackend, signInQuestion: esQuestion },
    ru: { menu: ruMenu, backend: ruBackend, signInQuestion: ruQuestion },
    de: { menu: deMenu, backend: deBackend, signInQuestion: deQuestion },
    ja: { menu: jaMenu, backend: jaBackend, signInQuestion: jaQuestion },
    ko: { menu: koMenu, backend: koBackend, signInQuestion: koQuestion },
  }),
)

/** What the main process shows by itself. The code must match exactly: "zh-CN" gives English, like any unknown code. */
export function getI18nTexts(language: string): ShellTexts {
  return TEXTS.get(language) ?? en
}
