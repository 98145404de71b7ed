import { useState } from 'react'

/** The open flag of a dialog or a popover. It starts closed. */
export function useDisclosure() {
  const [opened, setOpened] = useState(false)
  return {
    opened,
    open: () => setOpened(true),
    close: () => setOpened(false),
    toggle: () => setOpened((last) => !last),
  }
}
