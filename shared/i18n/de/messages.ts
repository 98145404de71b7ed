/*
 * Gathers the German notification headings and four sibling modules into one messages object, so
 * their texts are reached through a common parent.
 */
import type { Translated } from '../locale-module'
import { confirm } from './confirm'
import { error } from './error'
import { success } from './success'
import { warning } from './warning'

/**
 * The shorthand properties take the imported names as keys: renaming the import warning would also
 * rename messages.warning.
 */
export const messages: Translated<'messages'> = {
  notification: {
    success: 'Vorgang abgeschlossen',
    warning: 'Warnung',
    error: 'Handlung erforderlich',
    info: 'Hinweis',
    loading: 'In Bearbeitung',
  },
  warning,
  success,
  error,
  confirm,
}
