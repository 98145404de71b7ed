/*
 * Ties the messages of a long operation to one toast by keeping its id in a closure. Starting sets
 * the id, updates reuse it, and an outcome or a close clears it; without an id, updates and
 * outcomes send nothing.
 */
import { I18nKey } from '@shared/i18n/keys'
import { useLayoutEffect, useRef, useState } from 'react'
import { i18nT } from '../text/use-i18n'
import {
  dismissNotification,
  type NotificationOptions,
  sendError,
  sendInfo,
  sendLoading,
  sendSuccess,
  sendWarning,
} from './toast'

/** Translation keys. */
export interface NotificationTexts {
  title: string
  start: string
  success?: string
  failed?: string
  warning?: string
}

function trackToast(texts: () => NotificationTexts) {
  let id: string | undefined
  const titled = () => ({ id, title: i18nT(texts().title) })

  function finish(send: typeof sendSuccess, message: string, options?: NotificationOptions) {
    // The same id makes the outcome replace the loading toast.
    if (id) send(message, { ...titled(), ...options })
    id = undefined
  }

  // Called while the arguments of `finish` are built, so a missing or empty text throws even when
  // no toast is open.
  function requiredText(outcome: 'success' | 'failed'): string {
    const text = texts()[outcome]
    if (!text) throw new Error(`[NOTIFICATION] ${outcome} message not set`)
    return text
  }

  function closeStartMessage() {
    if (id) dismissNotification(id)
    id = undefined
  }

  return {
    closeStartMessage,
    sendStartMessage(message?: string) {
      // A loading toast never closes by itself; an earlier one would stay once its id was
      // overwritten.
      closeStartMessage()
      id = sendLoading(message ?? texts().start, titled())
    },
    sendUpdateMessage(message: string) {
      if (id) sendInfo(message, { ...titled(), autoClose: false })
    },
    sendSuccessMessage: () => finish(sendSuccess, requiredText('success')),
    sendFailedMessage: (message?: string, options?: NotificationOptions) =>
      finish(sendError, message ?? requiredText('failed'), options),
    sendWarningMessage: (message?: string) =>
      finish(sendWarning, message ?? texts().warning ?? I18nKey.error.pleaseTryAgain),
  }
}

/** One toast for a long operation: it says that the work has started and later turns into its outcome. */
export const createNotification = (texts: NotificationTexts) => trackToast(() => texts)

export function useNotification(texts: NotificationTexts) {
  const latest = useRef(texts)
  useLayoutEffect(() => {
    latest.current = texts
  })
  // Made once, so the functions keep their identity across renders, yet they read the latest texts
  // through the ref.
  return useState(() => trackToast(() => latest.current))[0]
}
