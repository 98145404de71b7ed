/*
 * Tests adding and editing prompts through the dialog, from typing to the call that the main
 * process receives. Each test installs its own bridge with one stored prompt and the answers it
 * needs. Submitting is asynchronous, so the recorded calls are polled for rather than read at
 * once.
 */
import { lateAnswer } from '@renderer/testing/answers'
import { installBridge } from '@renderer/testing/bridge'
import { press, show } from '@renderer/testing/screen'
import { act, screen } from '@testing-library/react'
import user from '@testing-library/user-event'
import { expect, test } from 'vitest'
import { SettingAiChatPrompt } from './setting-ai-chat-prompt'

const stored = { id: 7, name: 'Minutes', content: 'Write the minutes', category: 'Meetings', isCommonUse: true }

test('a prompt needs a name, a content and a category, which may be a new one', async () => {
  const main = installBridge({ 'aiPrompt.getAll': () => [stored], 'aiPrompt.addOne': () => {} })
  await show(<SettingAiChatPrompt />)
  await press('Add Prompt')
  // A lone space must count as an empty name, so all three fields report an error.
  await user.type(screen.getByLabelText(/Name/), ' ')
  await press('Submit')
  expect(screen.getAllByRole('alert').map((line) => line.textContent)).toEqual([
    'This field is required',
    'This field is required',
    'Please enter the category of the prompt',
  ])

  // Typing adds to what the field holds, so the name becomes " Jokes". The expected call below
  // keeps that space.
  await user.type(screen.getByLabelText(/Name/), 'Jokes')
  await user.type(screen.getByLabelText(/Content/), 'Tell a joke about this')
  // The switch replaces the choice of a category with a text box, which the next line looks for by
  // its role.
  await press('Create new category', 'switch')
  await user.type(screen.getByRole('textbox', { name: /Category/ }), 'Fun')
  await press('Submit')
  const prompt = { name: ' Jokes', content: 'Tell a joke about this', category: 'Fun' }
  await expect.poll(() => main.callsTo('aiPrompt.addOne')).toEqual([[prompt]])
  await expect.poll(() => screen.queryByRole('dialog')).toBeNull()
})

test('an edited prompt keeps the category that it has', async () => {
  const main = installBridge({ 'aiPrompt.getAll': () => [stored], 'aiPrompt.update': () => {} })
  await show(<SettingAiChatPrompt />)
  // Each prompt may have an Edit button of the same name; the accessible description picks the one
  // that belongs to this prompt.
  await user.click(screen.getByRole('button', { name: 'Edit', description: stored.name }))
  await user.type(screen.getByLabelText(/Content/), ' briefly')
  await press('Submit')
  const { name, category } = stored
  const changes = { name, category, content: 'Write the minutes briefly', isCommonUse: false }
  await expect.poll(() => main.callsTo('aiPrompt.update')).toEqual([[stored.id, changes]])
})

test('a prompt that is stored late leaves the next one open', async () => {
  // The update stays pending until the test resolves it, which leaves time to close the first
  // dialog and open another.
  const storing = lateAnswer()
  installBridge({ 'aiPrompt.getAll': () => [stored], 'aiPrompt.update': () => storing.promise })
  await show(<SettingAiChatPrompt />)
  await user.click(screen.getByRole('button', { name: 'Edit', description: stored.name }))
  await press('Submit')
  await user.keyboard('{Escape}')
  await press('Add Prompt')
  await user.type(screen.getByLabelText(/Name/), 'Jokes')
  await act(async () => storing.resolve())
  // If the late answer closed or reset the dialog, the field would be gone or empty here.
  expect(screen.getByLabelText(/Name/)).toHaveProperty('value', 'Jokes')
})
