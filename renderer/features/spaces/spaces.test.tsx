/*
 * Checks the rules for listing and naming as plain functions, then drives `SpacesDialog` by clicks
 * against a bridge whose answers the tests supply. The dialog tests work on the real space store,
 * so each sets the spaces and the current id before it renders. They look at the screen, the store
 * and the calls that reached the bridge.
 */
import '@renderer/testing/texts'
import { AlertDialogProvider } from '@renderer/components/dialog/alert-dialog-provider'
import { useSpaceStore } from '@renderer/store/space.store'
import { installBridge } from '@renderer/testing/bridge'
import { sendError } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import type { Space } from '@shared/types/records'
import { fireEvent, render, screen, waitFor } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { navigate } from 'wouter/use-browser-location'
import { getVisibleSpaces, validateSpaceName } from './space-rules'
import { SpacesDialog } from './spaces-dialog'

// Turns `sendError` into a mock that records its calls. Vitest hoists this above the imports, so
// the dialog gets the mock too.
vi.mock('@renderer/utils/notification')

/**
 * The id is also the day of creation, so it must be a single digit from 1 to 9, and a higher id
 * means a newer space.
 */
function space(id: number, name: string, fields?: Partial<Space>): Space {
  const dates = { createdAt: `2025-01-0${id}`, updatedAt: '2025-02-01' }
  return { id, name, description: null, isDefault: false, deleted: false, ...dates, ...fields }
}

/**
 * Listed out of order, with two names that differ in case alone. `slice(2)` leaves space 2 and the
 * default space 1.
 */
const SPACES = [
  space(4, 'TALK 10'),
  space(3, 'talk 10', { updatedAt: '2025-03-01' }),
  space(2, 'Talk 2', { description: 'Harbour towns' }),
  space(1, 'Zero', { isDefault: true }),
]

// Space 1 leads as the default. By `updatedAt`, 3 is newest, while 2 and 4 share a date and fall
// back to their names. "R" is found in "Zero" and in "Harbour towns"; " t" keeps its leading space
// and matches the latter alone.
test.each([
  ['name', '  ', [1, 2, 3, 4]],
  ['createdAt', '', [1, 4, 3, 2]],
  ['updatedAt', '', [1, 3, 2, 4]],
  ['name', 'R', [1, 2]],
  ['name', ' t', [2]],
] as const)('spaces by %s that match "%s"', (sortBy, query, ids) => {
  expect(getVisibleSpaces(SPACES, query, sortBy).map(({ id }) => id)).toEqual(ids)
})

// Length counts after trimming, so 20 letters between spaces pass. "talk 2" passes because space 2
// is the one being edited.
test.each([
  ['  ', undefined, I18nKey.space.spaceNameRequired],
  [` ${'x'.repeat(20)} `, undefined, undefined],
  ['x'.repeat(21), undefined, I18nKey.space.spaceNameTooLong],
  [' zero', undefined, I18nKey.space.spaceNameExists],
  ['talk 2', 2, undefined],
])('the name "%s", for space %s', (name, editedId, error) => {
  expect(validateSpaceName(name, SPACES, editedId)).toBe(error)
})

test('a space that could not be saved or deleted stays as it was, and the user is told', async () => {
  // At first the bridge answers for the counts alone, so both the removal and the update fail.
  const bridge = installBridge({ 'space.getAllSpaceMediaCounts': () => ({ 2: 5 }) })
  useSpaceStore.setState({ spaces: SPACES.slice(2), currentSpaceId: 1 })
  render(
    <AlertDialogProvider>
      <SpacesDialog opened onClose={() => {}} />
    </AlertDialogProvider>,
  )
  await screen.findByText('Notes: 5')
  // There is one of each button: the default space has none.
  fireEvent.click(screen.getByRole('button', { name: 'Delete' }))
  fireEvent.click(await screen.findByTestId('global-alert-dialog-confirm-button'))
  await waitFor(() => expect(sendError).toHaveBeenCalledWith(I18nKey.space.messages.removeFailed))

  fireEvent.click(await screen.findByRole('button', { name: 'Edit' }))
  fireEvent.change(await screen.findByDisplayValue('Talk 2'), { target: { value: ' Ports ' } })
  fireEvent.click(screen.getByRole('button', { name: 'Save' }))
  await waitFor(() => expect(sendError).toHaveBeenCalledWith(I18nKey.space.messages.saveFailed))
  // `getByText` throws when nothing matches, so this line is itself a check.
  screen.getByText('Talk 2')

  // The form is still open with the typed name, so a second press of "Save" is enough.
  bridge.answers['space.updateSpace'] = () => {}
  fireEvent.click(screen.getByRole('button', { name: 'Save' }))
  await screen.findByRole('heading', { name: 'Ports' })
  expect(bridge.callsTo('space.updateSpace').at(-1)).toEqual([2, { name: 'Ports', description: 'Harbour towns' }])
})

// Each case gives the precheck's counts, the button pressed, the path afterwards and the arguments
// of the watchers' switch, if one is expected.
test.each([
  ['links at work', { linkBlockingTaskCount: 2 }, 'Show the links', '/link-transcription', undefined],
  [
    'files at work',
    { watchRunningTaskCount: 1 },
    'Stop them and change',
    '/',
    [1, 2, { stopOldSpaceTasks: true, entersLater: true }],
  ],
  ['files at work', { watchRunningTaskCount: 1 }, 'Stay here', '/', undefined],
])('%s hold up a change of space: %o, "%s"', async (_case, counts, answer, location, switched) => {
  // The links case leaves the path changed, and the next case must not start there.
  navigate('/')
  const atWork = { linkBlockingTaskCount: 0, watchRunningTaskCount: 0, watchRunningTaskIds: [], ...counts }
  const answers = { 'watch.getSpaceSwitchPrecheck': () => atWork, 'watch.switchSpaceWatchers': () => {} }
  const bridge = installBridge(answers)
  useSpaceStore.setState({ spaces: SPACES.slice(2), currentSpaceId: 1 })
  const onClose = vi.fn()
  render(
    <AlertDialogProvider>
      <SpacesDialog opened onClose={onClose} />
    </AlertDialogProvider>,
  )
  fireEvent.click(screen.getByTestId('workspace-selector-select-button-2'))
  fireEvent.click(await screen.findByRole('button', { name: answer }))
  await waitFor(() => expect(useSpaceStore.getState().currentSpaceId).toBe(switched ? 2 : 1))
  await waitFor(() => expect(window.location.pathname).toBe(location))
  expect(bridge.callsTo('watch.switchSpaceWatchers')).toEqual(switched ? [switched] : [])
  expect(onClose).toHaveBeenCalledTimes(location === '/' ? 0 : 1)
})
