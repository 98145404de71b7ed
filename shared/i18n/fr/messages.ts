/*
 * Gathers the French message groups under one object, adding generic notification headings.
 */
import type { Translated } from '../locale-module'
import { confirm } from './confirm'
import { error } from './error'
import { success } from './success'
import { warning } from './warning'

/**
 * Shorthand properties make each import name a key, so renaming one changes its path.
 */
export const messages: Translated<'messages'> = {
  notification: {
    success: 'Opération terminée',
    warning: 'Avertissement',
    error: 'Action requise',
    info: 'Information',
    loading: 'Traitement en cours',
  },
  warning,
  success,
  error,
  confirm,
}
