import { useState } from 'react'

/**
 * A control's own copy of a value: it shows the user's change at once, whether or not the owner hands it back,
 * and takes the owner's value whenever that changes and is given.
 */
export function useFollowedState<Value>(given: Value | undefined, initial: Value) {
  const [value, setValue] = useState(given ?? initial)
  // Compared by content, because owners write lists and pairs anew at every render.
  const signature = JSON.stringify(given)
  const [followed, setFollowed] = useState(signature)
  if (followed !== signature) {
    setFollowed(signature)
    if (given !== undefined && given !== null) setValue(given)
  }
  return [value, setValue] as const
}
