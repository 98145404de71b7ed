/*
 * Simplified Chinese messages for form checks; those about limits end in a colon, ready for a
 * value.
 */
import type { Translated } from '../locale-module'

export const validate: Translated<'validate'> = {
  required: '此项为必填项',
  tooMin: '当前长度小于要求的最小值：',
  tooMax: '当前长度大于允许的最大值：',
  notIntRange: '当前值不在允许的范围内：',
}
