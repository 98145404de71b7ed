/*
 * Builds the two questions asked before a task is stopped. They share a title and differ in the
 * body, and each export makes a new request object per call.
 */
import type { QuestionRequest } from '@renderer/components/dialog/question'
import { I18nKey } from '@shared/i18n/keys'

const { watch } = I18nKey

const question = (title: string, body: string) => (): QuestionRequest => ({
  title,
  body,
  actionButtonVariant: 'destructive',
})

export const getStopConfirmPayload = question(watch.stopTaskConfirmTitle, watch.stopTaskConfirmDesc)
export const getStopIgnoreConfirmPayload = question(watch.stopTaskConfirmTitle, watch.stopTaskIgnoreConfirmDesc)
