import { alert } from './alert'
import { app } from './app'
import { backend } from './backend'
import { common } from './common'
import { confirm } from './confirm'
import { dayjs } from './dayjs'
import { dictation } from './dictation'
import { download } from './download'
import { editing } from './editing'
import { error } from './error'
import { global } from './global'
import { home } from './home'
import { kit } from './kit'
import { linkTranscription } from './link-transcription'
import { menu } from './menu'
import { messages } from './messages'
import { models } from './models'
import { notification } from './notification'
import { options } from './options'
import { params } from './params'
import { permissions } from './permissions'
import { prompt } from './prompt'
import { runningHistory } from './running-history'
import { settings } from './settings'
import { space } from './space'
import { startupError } from './startup-error'
import { stream } from './stream'
import { success } from './success'
import { task } from './task'
import { transcription } from './transcription'
import { translation } from './translation'
import { updater } from './updater'
import { upgrade } from './upgrade'
import { user } from './user'
import { validate } from './validate'
import { warning } from './warning'
import { watch } from './watch'
import { welcome } from './welcome'

/** The English texts. They define which keys exist, and fill in where another language has no text. */
export const en = {
  alert,
  app,
  backend,
  common,
  confirm,
  dayjs,
  dictation,
  download,
  editing,
  error,
  global,
  home,
  linkTranscription,
  kit,
  menu,
  messages,
  models,
  notification,
  options,
  params,
  permissions,
  runningHistory,
  settings,
  space,
  stream,
  startupError,
  success,
  task,
  transcription,
  translation,
  prompt,
  updater,
  upgrade,
  user,
  validate,
  warning,
  watch,
  welcome,
}
