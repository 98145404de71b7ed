/*
 * Runs the real router with two stubbed pages, and tests the cached loader by itself. The stub
 * shows its name, its count and whether it is active, so one text reveals both kept state and
 * visibility. Each test starts from an address that names no page, which makes the redirect part
 * of the setup.
 */
import '@renderer/testing/texts'
import { usePageActive } from '@renderer/components/layout/page-activity'
import { initConfig } from '@renderer/config/config'
import { installBridge } from '@renderer/testing/bridge'
import { createCachedLoader } from '@renderer/utils/cached-loader'
import { act, render, screen, waitFor } from '@testing-library/react'
import userEvent from '@testing-library/user-event'
import { useState } from 'react'
import { beforeEach, expect, test, vi } from 'vitest'
import { navigate } from 'wouter/use-browser-location'
import { Router } from './router'

function Counter({ name }: { name: string }) {
  const [count, setCount] = useState(0)
  const isActive = usePageActive()
  // Thrown while rendering, since an error boundary does not catch what an event handler throws.
  if (count > 1) throw new Error('Counted too far')
  return (
    <button type="button" onClick={() => setCount(count + 1)}>
      {`${name} ${count} ${isActive ? 'active' : 'resting'}`}
    </button>
  )
}

// Vitest hoists these calls above the imports. Counter is touched only when a stub renders, by
// which time it exists.
vi.mock('@renderer/features/home/home-page', () => ({ HomePage: () => <Counter name="home" /> }))
vi.mock('@renderer/features/notes/notes-page', () => ({ NotePage: () => <Counter name="notes" /> }))
vi.mock('@renderer/windows/main/layout/global-dialogs', () => ({ GlobalDialogs: () => null }))

const bridge = installBridge({
  'windows.getFrameState': () => ({ hasDesktopFrame: false }),
  'utils.clipboard': () => {},
})

beforeEach(async () => {
  await initConfig()
  navigate('/main.html')
  render(<Router />)
})

test('an unknown address leads home; pages are made ahead of their visit and keep their state', async () => {
  await userEvent.click(await screen.findByText('home 0 active'))
  expect(location.pathname).toBe('/')
  // Nobody has visited this page yet. It is first in the precreate order, so it appears as
  // resting.
  await screen.findByText('notes 0 resting')

  act(() => navigate('/media'))
  // A synchronous query suffices because the page is already mounted. Role queries skip hidden
  // sections, which is why home is not found next.
  expect(screen.getByRole('button', { name: 'notes 0 active' })).toBeTruthy()
  expect(screen.queryByRole('button', { name: /^home/ })).toBeNull()

  await userEvent.click(screen.getByRole('button', { name: 'Home' }))
  // The count of 1 from the first click shows that the page was hidden, not created anew.
  expect(screen.getByRole('button', { name: 'home 1 active' })).toBeTruthy()
})

test('a page that fails leaves its reason, a way to copy it and all other pages', async () => {
  // React reports errors caught by a boundary to the console, which would clutter the test output.
  vi.spyOn(console, 'error').mockImplementation(() => {})
  // Two clicks take the count from 0 to 2, and anything above 1 throws.
  await userEvent.dblClick(await screen.findByText('home 0 active'))
  expect(screen.getByRole('alert').textContent).toContain('Counted too far')
  await userEvent.click(screen.getByRole('button', { name: 'Copy' }))
  await waitFor(() => expect(bridge.callsTo('utils.clipboard')[0]?.[0]).toContain('Counted too far'))
  act(() => navigate('/media'))
  await screen.findByRole('button', { name: 'notes 0 active' })
})

test('a loader shares one load, and tries again after a failure', async () => {
  const load = vi.fn().mockRejectedValueOnce(new Error('gone')).mockResolvedValue('page')
  const loader = createCachedLoader(load)
  await expect(loader()).rejects.toThrow('gone')
  expect(loader.getCached()).toBeUndefined()
  expect(await Promise.all([loader(), loader()])).toEqual(['page', 'page'])
  // Two calls in total: the one that failed, and one shared by both simultaneous requests.
  expect([load.mock.calls.length, loader.getCached()]).toEqual([2, 'page'])
})
