/*
 * Assembles the Spanish locale from its section modules and exports it as two values: the language
 * it belongs to and one object holding the texts. Each section is imported by name and placed
 * under a key of that same name, so the import name decides the path by which a text is found.
 * Adding a section takes both an import and an entry in the object.
 */
import { Language } from '@shared/types/enums'
import type { LocaleModule } from '../locale-module'
import { aiChat } from './ai-chat'
import { alert } from './alert'
import { app } from './app'
import { backend } from './backend'
import { common } from './common'
import { confirm } from './confirm'
import { dayjs } from './dayjs'
import { devTools } from './dev-tools'
import { dictation, dictationStatus } from './dictation'
import { download } from './download'
import { editing } from './editing'
import { error } from './error'
import { feedbackCenter } from './feedback-center'
import { global } from './global'
import { home } from './home'
import { kit } from './kit'
import { languageNames } from './language-names'
import { linkTranscription } from './link-transcription'
import { menu } from './menu'
import { messages } from './messages'
import { models } from './models'
import { notification } from './notification'
import { options } from './options'
import { params } from './params'
import { performanceBenchmark } from './performance-benchmark'
import { permissions } from './permissions'
import { prompt } from './prompt'
import { prompts } from './prompts'
import { realtimeApp } from './realtime-app'
import { recording } from './recording'
import { recordingApp } from './recording-app'
import { runningHistory } from './running-history'
import { settings } from './settings'
import { space } from './space'
import { startupError } from './startup-error'
import { stream } from './stream'
import { success } from './success'
import { task } from './task'
import { transcription } from './transcription'
import { translation as translationTexts } from './translation'
import { updater } from './updater'
import { upgrade } from './upgrade'
import { user } from './user'
import { validate } from './validate'
import { warning } from './warning'
import { watch } from './watch'
import { welcome } from './welcome'

/**
 * Identifies the language of the texts below through the shared enum instead of a loose string, so
 * the two exports must be kept in step.
 */
export const locale = Language.Spanish

/**
 * Most entries use shorthand, which makes the local name the key; renaming an import would
 * therefore rename the section. The translation section is the exception: its import is aliased to
 * translationTexts because this module already declares a constant called translation, and the
 * entry then restores the expected key. dictation and dictationStatus are two sections from one
 * module. error, success, warning and confirm are listed here and also nested in messages, so
 * error.offline and messages.error.offline lead to the same string.
 */
export const translation: LocaleModule['translation'] = {
  aiChat,
  alert,
  app,
  backend,
  common,
  confirm,
  dayjs,
  devTools,
  dictation,
  dictationStatus,
  download,
  editing,
  error,
  feedbackCenter,
  global,
  home,
  kit,
  languageNames,
  linkTranscription,
  menu,
  messages,
  models,
  notification,
  options,
  params,
  performanceBenchmark,
  permissions,
  prompt,
  prompts,
  realtimeApp,
  recording,
  recordingApp,
  runningHistory,
  settings,
  space,
  startupError,
  stream,
  success,
  task,
  transcription,
  translation: translationTexts,
  updater,
  upgrade,
  user,
  validate,
  warning,
  watch,
  welcome,
}
