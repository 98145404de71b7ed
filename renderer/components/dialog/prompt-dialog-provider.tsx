import { createContext, lazy, type ReactNode, Suspense, use, useCallback } from 'react'
import { AlertDialog } from './alert-dialog'
import type { PromptRequest } from './prompt-dialog-content'
import { useQuestion } from './question'

// The form library and the validator load with the first question.
const PromptDialogContent = lazy(async () => ({
  default: (await import('./prompt-dialog-content')).PromptDialogContent,
}))

const PromptDialogContext = createContext<(request: PromptRequest) => Promise<string | false>>(async () => false)

/** Mounted once in the main window, inside the `AlertDialogProvider`. */
export function PromptDialogProvider({ children }: { children?: ReactNode }) {
  const { question, ask, answer } = useQuestion<PromptRequest, string>()
  return (
    <PromptDialogContext value={ask}>
      {children}
      <Suspense>
        {question && (
          <AlertDialog key={question.serial} open={question.isOpen} onOpenChange={() => answer(false)}>
            <PromptDialogContent request={question.request} onAnswer={answer} />
          </AlertDialog>
        )}
      </Suspense>
    </PromptDialogContext>
  )
}

/** Asks for one line of text. Answers the text as typed, or false when the user cancels. */
export function usePrompt() {
  const ask = use(PromptDialogContext)
  return useCallback(
    (request: string | PromptRequest) => ask(typeof request === 'string' ? { title: request } : request),
    [ask],
  )
}
