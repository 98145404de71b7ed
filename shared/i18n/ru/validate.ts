/*
 * Russian messages for failed form checks; three end in a colon and a space so that a limit can
 * follow.
 */
import type { Translated } from '../locale-module'

export const validate: Translated<'validate'> = {
  required: 'Это поле обязательно',
  tooMin: 'Длина меньше минимально допустимой: ',
  tooMax: 'Длина больше максимально допустимой: ',
  notIntRange: 'Значение вне допустимого диапазона: ',
}
