/*
 * German messages for form input that breaks a rule.
 */
import type { Translated } from '../locale-module'

/**
 * The trailing space lets a limit follow directly: "Mindestlänge: 3".
 */
export const validate: Translated<'validate'> = {
  required: 'Dieses Feld ist erforderlich',
  tooMin: 'Die Eingabe ist kürzer als die Mindestlänge: ',
  tooMax: 'Die Eingabe ist länger als die Höchstlänge: ',
  notIntRange: 'Der Wert liegt außerhalb des erlaubten Bereichs: ',
}
