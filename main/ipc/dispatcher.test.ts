/*
 * Drives the dispatcher with a small class in place of the real operations. The tests cover how a
 * path finds its operation, where the sender ends up among the arguments, what gets logged and
 * which error text a page receives. They share one dispatcher and one made-up sender.
 */
import { OBS_LOGGER } from '@main/core/logger'
import type { Sender } from '@platform'
import { I18nKey } from '@shared/i18n/keys'
import { expect, test, vi } from 'vitest'
import { createDispatcher } from './dispatcher'
import { group, withSender } from './group'

class Greeter {
  greeting = 'Hello'
  greet(name = 'you') {
    return `${this.greeting}, ${name}`
  }
  sendData() {}
  whoAsks(option: string | undefined, sender: Sender) {
    return [option, sender.id]
  }
  fail(message: string, code?: string) {
    throw Object.assign(new Error(message), { code })
  }
  /**
   * It exists on the class but is not named in the group below, so a request for it must be
   * refused.
   */
  internal() {}
}

const greeter = group(new Greeter(), 'greet', 'sendData', 'fail', withSender('whoAsks'))
/**
 * The group is called `recording` because logging goes by the full name: `recording.sendData` has
 * to stay out of the log, while `recording.greet` appears in it.
 */
const dispatch = createDispatcher({ registry: { recording: greeter }, eventPrefix: 'ipc.', refusal: 'Invalid action' })
const sender = { id: 7 } as Sender

test('the sender never takes the place of an argument, and no argument takes its place', async () => {
  expect(await dispatch(sender, 'recording.greet')).toBe('Hello, you')
  expect(await dispatch(sender, 'recording.whoAsks')).toEqual([undefined, 7])
  // `whoAsks` takes one argument besides the sender, so the second one from the page is dropped
  // and the id stays 7.
  expect(await dispatch(sender, 'recording.whoAsks', 'a', { id: 666 })).toEqual(['a', 7])
})

// `constructor` and `__proto__` can be reached on any plain object through its prototype, so these
// cases fail if the lookup accepts more than own properties. The number 5 stands for a path that
// is not text.
test.each(['recording', 'recording.internal', 'recording.constructor', '__proto__.toString', 'constructor.keys', 5])(
  '%s is refused',
  (path) => expect(dispatch(sender, path)).rejects.toThrow('Invalid action'),
)

test('a request is logged once, but audio data is not', async () => {
  const info = vi.spyOn(OBS_LOGGER, 'info')
  await dispatch(sender, 'recording.sendData')
  await dispatch(sender, 'recording.greet')
  expect(info.mock.calls.map(([record]) => record.event)).toEqual(['trace.ipc.recording.greet'])
})

// A full disk is known by its code, whatever the message says. Otherwise a key in the text
// replaces the message, and of two keys the last one counts. `app.log` has the shape of a key but
// is none, so that message stays whole.
test.each([
  ['As the system put it', I18nKey.error.diskFull, 'ENOSPC'],
  ['As the system put it', I18nKey.error.diskFull, 'SQLITE_FULL'],
  ['As the system put it', 'As the system put it', 'EACCES'],
  ['Failed: common.cancel, then error.pleaseTryAgain.', 'error.pleaseTryAgain', 'EACCES'],
  ['linkTranscription.errorMessages.configError', 'linkTranscription.errorMessages.configError', 'EACCES'],
  ['Cannot open app.log', 'Cannot open app.log', 'EACCES'],
])('the failure "%s" reaches the page as "%s" with the code %s', (failure, message, code) =>
  expect(dispatch(sender, 'recording.fail', failure, code)).rejects.toMatchObject({ message }),
)
