import { sendError } from '@renderer/utils/notification'
import { tryGetErrorMessage } from '@shared/log/errors'
import { useState } from 'react'

/** Runs requests under a name that shows which of them are under way. A failure is shown to the developer. */
export function useRequest<Name extends string>() {
  const [pending, setPending] = useState<readonly Name[]>([])

  async function request(name: Name, work: () => Promise<unknown>): Promise<void> {
    setPending((names) => [...names, name])
    try {
      await work()
    } catch (error) {
      sendError(tryGetErrorMessage(error))
    } finally {
      setPending((names) => names.toSpliced(names.indexOf(name), 1))
    }
  }

  return { pending, request }
}
