/*
 * Spanish messages for form fields that fail a check.
 */
import type { Translated } from '../locale-module'

/**
 * The three range messages end in a colon and a space, leaving room for a limit after them.
 */
export const validate: Translated<'validate'> = {
  required: 'Este campo es obligatorio',
  tooMin: 'La longitud es inferior al mínimo requerido: ',
  tooMax: 'La longitud supera el máximo permitido: ',
  notIntRange: 'El valor está fuera del intervalo permitido: ',
}
