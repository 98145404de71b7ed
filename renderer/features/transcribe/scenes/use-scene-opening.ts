import { useState } from 'react'

/** Opens a dialog on what is given, afresh each time, and lets it fade out with that. */
export function useSceneOpening<Opening extends object>() {
  const [opening, setOpening] = useState<Opening & { serial: number }>()
  const [opened, setOpened] = useState(false)

  function open(next: Opening) {
    setOpening({ ...next, serial: (opening?.serial ?? 0) + 1 })
    setOpened(true)
  }

  return { open, dialog: opening && { ...opening, opened, onClose: () => setOpened(false) } }
}
