/*
 * Checks that the dialog offers exactly one refresh button, whether the list is empty or not.
 */
import { useRealtimeAppStore } from '@renderer/store/live/app.store'
import { useWindowsStore } from '@renderer/store/windows.store'
import { installBridge } from '@renderer/testing/bridge'
import { show } from '@renderer/testing/screen'
import { act, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { QmRealtimeApp } from './realtime-app'

test('the list of programs can be read anew by one button, also when it is empty', async () => {
  installBridge()
  useWindowsStore.setState({ realtimeAppModal: true })
  await show(<QmRealtimeApp />)
  // The cast lets the sources be given without their other fields.
  const offer = (windowList: { id: string; name: string; isApp: boolean }[]) =>
    act(() => useRealtimeAppStore.setState({ windowList, isLoading: { spin: false, skeleton: false } } as object))
  // With no sources the button comes from the list's hint, with one source from the footer. A
  // length of one fails both when neither shows it and when both do.
  for (const list of [[], [{ id: 'a', name: 'Player', isApp: true }]]) {
    offer(list)
    expect(screen.getAllByRole('button', { name: 'Refresh List' })).toHaveLength(1)
  }
})
