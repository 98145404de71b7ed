/*
 * Renders parts of the interface for tests and clicks in them. Importing the texts starts the
 * translator, `show` loads the config before rendering, and both helpers use an async act so that
 * pending updates settle.
 */
import './texts'
import { AlertDialogProvider } from '@renderer/components/dialog/alert-dialog-provider'
import { initConfig } from '@renderer/config/config'
import { act, fireEvent, render, screen } from '@testing-library/react'
import type { ReactNode } from 'react'

export async function show(part: ReactNode) {
  await initConfig()
  return act(async () => render(part, { wrapper: AlertDialogProvider }))
}

/** Clicks, and lets the requests that follow be answered. */
export const press = (name: string | RegExp, role = 'button') =>
  act(async () => fireEvent.click(screen.getByRole(role, { name })))
