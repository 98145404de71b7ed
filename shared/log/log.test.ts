/*
 * Checks the log modules from the call to the written record. The adapter collects what is written
 * in `records`, which is emptied before each test, and `observe` runs operations on that same
 * logger. The trace store is set once for all tests, since nested operations find their parent
 * through it.
 */
import { AsyncLocalStorage } from 'node:async_hooks'
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { createCompatLogger } from './compat-logger'
import { formatWideEventConsoleLine } from './console-line'
import { createLogger, type WideEvent } from './logger'
import { type Operation, observeOperation, WideEventManager } from './observe'
import { sanitizeString } from './redaction'
import { summarizeValueForLog } from './summary'

let records: WideEvent[] = []
/**
 * The JSON round trip freezes a record as it was when written, so later changes to its objects
 * cannot alter what a test compares.
 */
const adapter = { write: (_level: string, record: WideEvent) => records.push(JSON.parse(JSON.stringify(record))) }
const logger = createLogger(adapter, { scope: 'MAIN', env: 'prod', appVersion: '1.0.0' })
const observe = <Result>(event: string, handler: Operation<Result>['handler'], more = {}) =>
  observeOperation({ logger, event, handler, ...more })

WideEventManager.asyncLocalStorage = new AsyncLocalStorage()
beforeEach(() => {
  records = []
})

describe('secrets', () => {
  test.each([
    ['https://a.test/?access_token=abc&page=2', 'https://a.test/?access_token=[REDACTED]&page=2'],
    [
      'GET /v2?key=abc#top api_key=def password=ghi',
      'GET /v2?key=[REDACTED]#top api_key=[REDACTED] password=[REDACTED]',
    ],
    ['via socks5://ann:p@ss@proxy.test:1080/', 'via socks5://[REDACTED]@proxy.test:1080/'],
    ['via ann:pass@proxy.test:1080', 'via [REDACTED]@proxy.test:1080'],
    ['sent bearer abc.def== and eyJhb.eyJz.sig', 'sent Bearer [REDACTED] and [REDACTED]'],
    ['hotkey=F1 in quillmere@1.0.0', 'hotkey=F1 in quillmere@1.0.0'],
  ])('%s', (text, clean) => expect(sanitizeString(text)).toBe(clean))

  test('are looked for once, also in a failure that a server made to hold the application up', () => {
    // Two million characters with half a million beginnings of a token and no complete one. A
    // pattern that scanned the rest again from each beginning would need quadratic time.
    const endless = 'eyJ-'.repeat(500_000)
    expect(sanitizeString(endless)).toBe(endless)
  })

  test('leave records by their key, and the value given stays as it was', () => {
    const loop: unknown[] = []
    // The list contains itself, so the copying has to notice the cycle to come to an end.
    loop.push(loop)
    const extra = { auth: { refreshToken: { a: 1 } }, sessionId: 's1', loop, error: new Error('?token=1') }
    logger.info({ event: 'test', extra })
    expect(records[0]?.extra).toMatchObject({
      auth: { refreshToken: '[REDACTED]' },
      sessionId: 's1',
      loop: ['[Circular]'],
      error: { message: '?token=[REDACTED]' },
    })
    // The redaction must work on a copy: callers go on using the objects that they log.
    expect(extra.auth.refreshToken).toEqual({ a: 1 })
  })
})

// A bare word is shown in quotes, but text with a blank gives only its length, nine for "two
// words". Inside the array's sample, a nested object is reduced to its number of keys.
test.each([
  ['sherpa', '"sherpa"'],
  ['two words', 'string(len=9)'],
  [{ filePath: 'a', n: 1 }, 'object(filePath:string(len=1), n:1)'],
  [{ apiKey: 'good-key', hasApiKey: true }, 'object(apiKey:[REDACTED], hasApiKey:true)'],
  [[{ a: { b: 1 } }], 'array(len=1, sample=object(a:object(keys=1)))'],
  [new Uint8Array(3), 'uint8array(len=3)'],
])('the summary of %j shows no words of the user', (value, summary) => {
  expect(summarizeValueForLog(value)).toBe(summary)
})

test('a console-style warning is one record and one report', () => {
  const reporter = { captureEvent: vi.fn() }
  const log = createCompatLogger({ adapter, context: { scope: 'MAIN', env: 'prod' }, isPacked: true, reporter })
  // Writes nothing in a packed build, so the single record expected below comes from `warn`.
  log.print('only for developers')
  log.warn('[Store] failed', new TypeError('no'))
  expect(records).toMatchObject([
    { level: 'warn', context: { env: 'prod', loggerOrigin: 'Store' }, extra: { type: 'TypeError', message: 'no' } },
  ])
  expect(reporter.captureEvent).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ level: 'warning' }))
})

describe('observed operations', () => {
  test('a failure that the root catches still fails the trace, which is written once, as a tree', async () => {
    await observe('root', async () => {
      await observe('first', (collector) => collector.end({ status: 'cancel', context: { id: 7 } }))
      await observe('second', () => observe('inner', () => Promise.reject(new Error('no'))).catch(() => {}))
    })
    // The four spans are root, first, second and inner. `second` swallows the rejection and counts
    // as a success, but the root has set no status of its own and takes the aggregated one, which
    // the failed `inner` decides.
    expect(records).toMatchObject([{ event: 'trace.root', level: 'error', status: 'fail', extra: { totalSpans: 4 } }])
    // The date is built and printed in local time, so the line begins with 09:05:00 in every time
    // zone.
    const text = formatWideEventConsoleLine({ data: [JSON.stringify(records[0])], date: new Date(2020, 0, 1, 9, 5, 0) })
    expect(text.replace(/\d+ms/g, 'Nms').split('\n')).toEqual([
      '09:05:00 root - 4 spans, Nms',
      '  ├── [CANCEL] first Nms { id=7 }',
      '  └── [OK] second Nms',
      '      └── [FAIL] inner Nms { error=Error: no }',
    ])
  })

  test('an error passes through and overrules the status that was set', async () => {
    const error = new Error('no')
    const failing = observe('root', (collector) => {
      // The `catch` in `observeOperation` sets the status after the handler has, so "fail"
      // replaces this one.
      collector.setStatus('cancel')
      throw error
    })
    await expect(failing).rejects.toBe(error)
    expect(records).toMatchObject([{ status: 'fail', context: { error: { message: 'no' } } }])
  })

  test('work that escapes, or begins after its root has ended, gets a record of its own', async () => {
    let late: Promise<unknown> | undefined
    await observe('root', async () => {
      await observe('escaped', () => {}, { escape: true })
      // `setImmediate` fires after the root has ended. The store still names the root's span, but
      // its group has left the registry, so `late` finds no parent and starts a trace.
      late = new Promise(setImmediate).then(() => observe('late', () => {}))
    })
    await late
    // `escaped` comes first because it is written when it ends, while the root is still running.
    expect(records.map(({ event, extra }) => [event, extra])).toEqual([
      ['trace.escaped', undefined],
      ['trace.root', undefined],
      ['trace.late', undefined],
    ])
  })
})
