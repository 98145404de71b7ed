/*
 * Japanese messages for form fields with invalid input.
 */
import type { Translated } from '../locale-module'

/**
 * The length and range messages end in a colon so that the limit can follow; "required" stands
 * alone.
 */
export const validate: Translated<'validate'> = {
  required: 'この項目は必須です',
  tooMin: '入力が最小の長さに足りません：',
  tooMax: '入力が最大の長さを超えています：',
  notIntRange: '値が許容範囲外です：',
}
