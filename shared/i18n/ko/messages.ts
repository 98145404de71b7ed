/*
 * Joins the warning, success, error and confirm groups with the notice headings into one Korean
 * tree.
 */
import type { Translated } from '../locale-module'
import { confirm } from './confirm'
import { error } from './error'
import { success } from './success'
import { warning } from './warning'

/**
 * The shorthand properties take their keys from the import names, so renaming an import breaks the
 * shape.
 */
export const messages: Translated<'messages'> = {
  notification: {
    success: '작업 완료',
    warning: '경고',
    error: '조치 필요',
    info: '안내',
    loading: '처리 중',
  },
  warning,
  success,
  error,
  confirm,
}
