import { once } from 'node:events'
import { existsSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import { text } from 'node:stream/consumers'
import { CONFIG } from '@main/core/config'
import {
  CliCommand,
  type CliOutputEvent,
  KeyboardMode,
  LISTENING_LINE,
  PORT_TAKEN_CODE,
} from '@shared/dictation/helper-protocol'
import { TriggerType } from '@shared/dictation/keys'
import { afterEach, expect, onTestFinished, test, vi } from 'vitest'
import { CliServerManager } from './cli-server-manager'
import { HttpCliClient } from './http-cli-client'
import { buildCliOutputMessage, CliOutputParser } from './output-parser'
import { parseAllWindowsOutput, parseLocationOutput, parsePermissionStatusOutput } from './output-texts'
import { ShortcutConverter } from './shortcut-converter'
import { adjustForScreenBounds, calculateWindowPosition } from './window-placement'

test.each<[line: string, event: unknown]>([
  [' ', undefined],
  ['RESULT:{"requestId":3,"status":"success","output":"a:b"}', { requestId: 3, commandIndex: 0, output: 'a:b' }],
  ['RESULT:{bad', { type: 'ERROR', message: 'Invalid RESULT format: RESULT:{bad' }],
  ['TRIGGER:dictation.toggle:Fn', { type: 'TRIGGER', shortcutId: 'dictation.toggle', key: 'Fn', state: undefined }],
  ['TRIGGER:dictation.toggle:Fn:down:x', { type: 'TRIGGER', state: 'down' }],
  ['CURSOR:moved:{"x":1}', { type: 'CURSOR', event: 'moved', data: { x: 1 } }],
  ['CURSOR::x', { type: 'CURSOR', event: ':x', data: '' }],
  ['ERROR: no keyboard', { type: 'ERROR', message: ' no keyboard' }],
  ['error: other case', { type: 'LOG', message: 'error: other case' }],
])('the helper writes %j', (line, event) => {
  if (event) expect(CliOutputParser.parse(line)).toMatchObject(event)
  else expect(CliOutputParser.parse(line)).toBeUndefined()
})

test('no title and no selected text gets into the log', () => {
  const line = 'RESULT:{"requestId":1,"status":"success","output":"winTitle:My diary;appId:4"}'
  expect(buildCliOutputMessage(CliOutputParser.parse(line), line)).toBe(
    '[CLI][RESULT] requestId=1 commandIndex=0 status=success output=(25 characters)',
  )
})

test('reads windows, places and permissions', () => {
  const windows =
    'winTitle:a;b;appName:Editor;appId:42;isActive:1;bounds:0, 25, 800, 600\n\nwinTitle:;appName:X;bounds:1,2'
  expect(parseAllWindowsOutput(windows)).toEqual([
    { winTitle: 'a;b', appName: 'Editor', appId: '42', isActive: true, bounds: [0, 25, 800, 600] },
    { winTitle: '', appName: 'X', appId: '' },
  ])
  expect(() => parseAllWindowsOutput('ERROR: No active window found')).toThrow('No active window found')

  const laptop = { bounds: { x: 0, y: 0, width: 1440, height: 900 }, scaleFactor: 1 }
  const below = { bounds: { x: 0, y: 900, width: 1920, height: 1080 }, scaleFactor: 1 }
  expect(parseLocationOutput('x:100.5;y:200', [laptop])).toEqual({ x: 100.5, y: 700 })
  expect(parseLocationOutput('x:100.5;y:200', [laptop, below])).toEqual({ x: 100.5, y: 1780 })
  expect(parseLocationOutput('x:200;y:200', [{ ...laptop, scaleFactor: 2 }])).toEqual({ x: 100, y: 800 })
  expect(() => parseLocationOutput('y:5', [laptop])).toThrow('y:5')

  expect(parsePermissionStatusOutput('accessibility:TRUE\nmicrophone:true')).toEqual({
    accessibility: true,
    microphone: false,
  })
})

test.each<[keys: string[], file: string, mac: string, others: string, shown: string]>([
  [['Cmd', 'Shift', 'K'], 'Cmd+Shift+K', 'Command+Shift+K', 'Ctrl+Shift+K', 'Ctrl + Shift + K'],
  [['Control', 'a'], 'ctrl+a', 'Control+A', 'Ctrl+A', 'Ctrl + A'],
  [['Option', ' '], 'alt+ ', 'Option+Space', 'Alt+Space', 'Alt +  '],
  [['Alt', 'f5'], 'Alt+f5', 'Option+F5', 'Alt+F5', 'Alt + F5'],
  [['Win', 'Enter'], 'Win+Enter', 'Win+Return', 'Win+Return', 'Win + ENTER'],
  [[], '', '', '', ''],
])('the keys %j have their names in the file, in commands and on screen', (keys, file, mac, others, shown) => {
  const shortcut = { triggerType: TriggerType.CUSTOM, keys }
  const names = [
    ShortcutConverter.fromFrontend(shortcut).keys.join('+'),
    ShortcutConverter.convertToCliKey(shortcut, 'darwin'),
    ShortcutConverter.toConflictCheckArgs(shortcut, 'linux').key,
    ShortcutConverter.getDisplayText(shortcut, 'linux'),
  ]
  expect(names).toEqual([file, mac, others, shown])
})

test.each([
  ['left of the cursor and above it', { x: 500, y: 400 }, { x: 130, y: 170 }],
  ['on the other side at the left edge', { x: 100, y: 400 }, { x: 110, y: 170 }],
  ['never above the screen', { x: 1430, y: 100 }, { x: 1060, y: 10 }],
])('the dictation window is %s', (_place, cursor, position) => {
  const size = { width: 360, height: 220 }
  const screen = { x: 0, y: 0, width: 1440, height: 900 }
  expect(adjustForScreenBounds(calculateWindowPosition(cursor, size), size, screen)).toEqual(position)
})

const closers: (() => void)[] = []
afterEach(() => {
  for (const close of closers.splice(0)) close()
})

/** A helper that answers each request with these lines of output. */
async function startHelper(answer: (body: Record<string, unknown>) => string[], status = '{"status":"ok"}') {
  const handlers = new Set<(event: CliOutputEvent) => void>()
  const server = createServer(async (request, response) => {
    const body = JSON.parse(await text(request))
    response.writeHead(request.headers.authorization === 'Bearer right' ? 200 : 401).end(status)
    for (const line of answer(body)) {
      const event = CliOutputParser.parse(`RESULT:${line}`)
      if (event) CliOutputParser.handleEvent(event, handlers)
    }
  })
  await once(server.listen(0, '127.0.0.1'), 'listening')
  closers.push(() => server.close())
  const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
  const onOutput = (handler: (event: CliOutputEvent) => void) => {
    handlers.add(handler)
    return () => void handlers.delete(handler)
  }
  return ({ token = 'right', requestTimeout = 10_000 } = {}) =>
    new HttpCliClient(address, token, onOutput, { requestTimeout })
}

const PORT = `process.argv[process.argv.indexOf('--port') + 1]`

/** A script in the helper's place, which is given up after standing still for two seconds. */
function manage(name: string, script: string): CliServerManager {
  const path = join(CONFIG.dirs.appDir, name)
  writeFileSync(path, `#!${process.execPath}\n${script}`, { mode: 0o755 })
  const manager = new CliServerManager(() => path)
  manager.updateConfig({ healthCheckTimeout: 2000 })
  closers.push(() => void manager.forceKill())
  return manager
}

test('whoever has taken the port before the helper could is sent nothing', async () => {
  const heard = join(CONFIG.dirs.appDir, 'heard')
  const manager = manage(
    'silent-helper',
    `require('http').createServer((request, response) => {
      require('fs').writeFileSync('${heard}', JSON.stringify(request.headers))
      response.end()
    }).listen(${PORT}, '127.0.0.1')`,
  )
  expect(await manager.start()).toBe(false)
  expect(existsSync(heard)).toBe(false)
})

test('a helper that takes long to start is waited for, as on a busy computer', async () => {
  const manager = manage(
    'slow-helper',
    `const server = require('http').createServer((_, response) => response.end())
    server.on('error', () => process.exit(${PORT_TAKEN_CODE}))
    server.listen(${PORT}, '127.0.0.1', () => {
      for (const end = Date.now() + 4000; Date.now() < end; );
      console.log('${LISTENING_LINE}')
    })`,
  )
  expect(await manager.start()).toBe(true)
})

const record = { command: CliCommand.Keyboard, mode: KeyboardMode.InputText }

test('each command gets its own answer, and options go as text', async () => {
  const bodies: unknown[] = []
  const connect = await startHelper((body) => {
    bodies.push(body)
    const { requestId, options } = body as { requestId: number; options: { name: string } }
    return [`{"requestId":${requestId},"status":"error","output":"ERROR: ${options.name}"}`]
  })
  const client = connect()
  const options = { speed: 10, monitor: true, none: undefined }
  const answers = ['one', 'two'].map((name) => client.exec({ ...record, options: { ...options, name } }))
  expect(await Promise.all(answers)).toEqual(['ERROR: one', 'ERROR: two'])
  expect(bodies).toContainEqual({ ...record, requestId: 1, options: { speed: '10', monitor: 'true', name: 'one' } })

  await expect(connect({ token: 'wrong' }).exec(record)).rejects.toThrow('HTTP error: 401')
  const odd = await startHelper(() => [], '{}')
  await expect(odd().exec(record)).rejects.toThrow('Invalid JSON response: {}')
})

test('a batch ends with its last result, or with those that came in time', async () => {
  const connect = await startHelper(({ requestId, commands }) =>
    ['success', 'skipped']
      .slice(0, (commands as unknown[]).length)
      .map((status, commandIndex) => JSON.stringify({ requestId, commandIndex, status })),
  )
  const run = (count: number, onResult?: () => void) =>
    connect().execBatch(
      {
        commands: Array.from({ length: count }, () => record),
        execution: { mode: 'sequential', stopOnError: false },
      },
      onResult,
    )
  const summary = { total: 2, succeeded: 1, failed: 0, skipped: 1 }
  expect(await run(2)).toMatchObject({ status: 'success', summary })

  const unreadable = run(2, () => {
    throw new Error('Unreadable position')
  })
  await expect(unreadable).rejects.toThrow('Unreadable position')

  const silent = await startHelper(() => [])
  await expect(silent({ requestTimeout: 200 }).exec(record)).rejects.toThrow('Request timeout after 200ms')

  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  const accepted = vi.spyOn(globalThis, 'fetch')
  const incomplete = run(3)
  // The results have come by then.
  await expect.poll(() => accepted).toHaveResolved()
  vi.advanceTimersByTime(10_000)
  expect(await incomplete).toMatchObject({ status: 'success', summary })
})
