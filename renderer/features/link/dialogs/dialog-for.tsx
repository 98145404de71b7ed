import { useKeptWhileClosing } from '@renderer/features/notes/detail/close-animation'
import type { ReactNode } from 'react'

interface DialogForProps<Subject> {
  subject: Subject | null | undefined
  children: (subject: Subject, opened: boolean) => ReactNode
}

/** A dialog about one thing. It is there while that is set, and until it has faded out. */
export function DialogFor<Subject>({ subject, children }: DialogForProps<Subject>) {
  const opened = subject !== null && subject !== undefined
  const kept = useKeptWhileClosing(opened, subject)
  return kept !== null && kept !== undefined && children(kept, opened)
}
