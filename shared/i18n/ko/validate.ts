/*
 * Korean messages for form checks.
 */
import type { Translated } from '../locale-module'

/**
 * The last three end in ": " so that a limit can follow.
 */
export const validate: Translated<'validate'> = {
  required: '필수 입력 항목입니다',
  tooMin: '길이가 최소 길이보다 짧습니다: ',
  tooMax: '길이가 최대 길이보다 깁니다: ',
  notIntRange: '값이 허용 범위를 벗어났습니다: ',
}
