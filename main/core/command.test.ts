import { afterEach, expect, test, vi } from 'vitest'
import { Command, maskCommandArgs } from './command'
import { OBS_LOGGER } from './logger'

const logged = (['debug', 'info', 'error'] as const).map((level) => vi.spyOn(OBS_LOGGER, level))
const records = () => logged.flatMap((spy) => spy.mock.calls.map(([record]) => record))
afterEach(() => vi.clearAllMocks())

test('a failure is reported once, and a password is neither in the log nor in the error', async () => {
  const onError = vi.fn()
  const run = await Command.shared.getProcessRunner('TEST', { onError })
  const script = 'console.error(1); process.exit(3)'
  const error = await run(process.execPath, ['-e', script, '--', 'https://ann:private@example.org']).catch((e) => e)
  expect(error.exitCode).toBe(3)
  expect(onError).toHaveBeenCalledOnce()
  expect(records().filter(({ event }) => event.endsWith('.error'))).toHaveLength(1)
  const everything = JSON.stringify([records(), error.message, error.stack, error.command])
  expect(everything).not.toContain('private')
})

test('an end by signal is no error', async () => {
  const onError = vi.fn()
  const run = await Command.shared.getProcessRunner('', { onError })
  const child = run(process.execPath, ['-e', 'setInterval(() => {}, 1000)'], { reject: false })
  child.kill('SIGTERM')
  await child
  expect(onError).not.toHaveBeenCalled()
  expect(records().map(({ message }) => message)).toContain('[command] Command terminated')
})

test('whoever ends a program that is not there ends no other one', async () => {
  const run = await Command.shared.getProcessRunner('TEST')
  const child = run('/no/such/program', [], { reject: false })
  const signal = vi.spyOn(Reflect.get(child, '_handle'), 'kill').mockReturnValue(0)
  expect(child.kill('SIGKILL')).toBe(false)
  expect(signal).not.toHaveBeenCalled()
  expect((await child).code).toBe('ENOENT')
})

test.each([
  ['run --key abc --key-file --key x', ['--key'], 'run --key ****** --key-file ****** x'],
  ['--key abc', ['--key'], '--key abc'],
  ['run --key abc', undefined, 'run --key abc'],
])('"%s" is logged without the words after %j', (command, prefixes, shown) => {
  expect(maskCommandArgs(command, prefixes)).toBe(shown)
})
