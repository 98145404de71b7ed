import { I18nKey } from '@shared/i18n/keys'
import { useCallback, useEffect, useLayoutEffect, useRef, useState } from 'react'
import type { ButtonVariant } from '../button/button-variants'

/** The texts are translation keys or finished texts. */
export interface QuestionRequest {
  title: string
  body?: string
  /** What is asked about, such as a note's name and the path of its file. */
  subject?: string[]
  cancelButton?: string
  actionButton?: string
  cancelButtonVariant?: ButtonVariant
  actionButtonVariant?: ButtonVariant
  /** For a question whose buttons both go on: the user has called it off, with Escape. Counts as declined. */
  onDismiss?(): void
  /** A box to tick, for what else may be done on this occasion. */
  option?: { label: string; isChecked?: boolean; onChange(isChecked: boolean): void }
}

export const DISCARD_CHANGES = {
  title: I18nKey.alert.confirm.discard,
  body: I18nKey.alert.warning.unsavedChanges,
  actionButtonVariant: 'destructive',
} as const satisfies QuestionRequest

const defaultCancelButtonText = I18nKey.common.cancel
export const defaultActionButtonText = I18nKey.common.confirm

export function withButtonDefaults<Request extends QuestionRequest>(request: Request) {
  return {
    ...request,
    cancelButton: request.cancelButton || defaultCancelButtonText,
    actionButton: request.actionButton || defaultActionButtonText,
    cancelButtonVariant: request.cancelButtonVariant || 'outline',
    actionButtonVariant: request.actionButtonVariant || 'default',
  }
}

let openQuestions = 0
const waitingForAnswers = new Set<() => void>()

function useKeepOthersWaiting(keepsThem: boolean): void {
  useLayoutEffect(() => {
    if (!keepsThem) return
    openQuestions++
    return () => {
      openQuestions--
      for (const go of waitingForAnswers) go()
      waitingForAnswers.clear()
    }
  }, [keepsThem])
}

/** Goes when its question has faded out: by then, the answer may have brought the next one. */
export function FadingQuestion() {
  useKeepOthersWaiting(true)
  return null
}

export const isQuestionOpen = (): boolean => openQuestions > 0

/** For what opens unasked, or from outside the page: it must neither replace a question nor take its keys. */
export async function dialogIsFree(): Promise<void> {
  while (isQuestionOpen()) await new Promise<void>((resolve) => waitingForAnswers.add(resolve))
}

/**
 * The one question that a dialog shows. A newer question takes the dialog over and the older counts as declined.
 * After the answer the question stays, so that the dialog fades out with its texts.
 */
export function useQuestion<Request, Answer>() {
  const [question, setQuestion] = useState<{ request: Request; isOpen: boolean; serial: number }>()
  const settle = useRef<(answer: Answer | false) => void>(undefined)
  useEffect(() => () => settle.current?.(false), [])
  // Its dialog may have to be loaded first.
  useKeepOthersWaiting(question?.isOpen ?? false)

  const ask = useCallback((request: Request) => {
    settle.current?.(false)
    setQuestion((last) => ({ request, isOpen: true, serial: (last?.serial ?? 0) + 1 }))
    return new Promise<Answer | false>((resolve) => {
      settle.current = resolve
    })
  }, [])

  function answer(value: Answer | false) {
    setQuestion((last) => last && { ...last, isOpen: false })
    settle.current?.(value)
  }

  return { question, ask, answer }
}
