/*
 * Gathers the French texts into one `translation` object beside their language value. `backend`
 * and `menu` come from the shared code, the other groups from modules in this folder.
 */
import { backend, menu } from '@shared/i18n/menu/fr'
import { Language } from '@shared/types/enums'
import { app } from './app'
import { common } from './common'
import { confirm } from './confirm'
import { dayjs } from './dayjs'
import { error } from './error'
import { global } from './global'
import { home } from './home'
import { kit } from './kit'
import { messages } from './messages'
import { notification } from './notification'
import { options } from './options'
import { startupError } from './startup-error'
import { success } from './success'
import { transcription } from './transcription'
import { user } from './user'
import { validate } from './validate'
import { warning } from './warning'

export const locale = Language.French

/**
 * The shorthand makes each import name the key of its group, so renaming an import here would
 * rename the group too.
 */
export const translation = {
  app,
  backend,
  common,
  confirm,
  dayjs,
  error,
  global,
  home,
  kit,
  menu,
  messages,
  notification,
  options,
  startupError,
  success,
  transcription,
  user,
  validate,
  warning,
}
