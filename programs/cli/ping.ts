import { readFile } from 'node:fs/promises'
import { setTimeout as sleep } from 'node:timers/promises'
import { CLIENT_MESSAGE, EVENT_MASK, type XServer } from '@platform/linux/x11-server'
import type { XEvent } from 'x11'

/** A busy program reads some hundred keys a second. */
const PATIENCE_MS = 5000
/** For so long a program that answers no pings has to have nothing to do. */
const IDLE_MS = 100
const IDLE_POLL_MS = 10

let stamp = 1

/** Whether the program says when it has read what was sent to its window. Terminals often don't. */
export async function answersPings(x: XServer, window: number): Promise<boolean> {
  return (await x.readNumbers(window, 'WM_PROTOCOLS')).includes(x.atoms._NET_WM_PING)
}

/** Busy is also one that waits for the processor, for a disk, or to be let go on. */
async function waitUntilIdle(pid: number): Promise<void> {
  const deadline = Date.now() + PATIENCE_MS
  for (let idle = 0; idle < IDLE_MS && Date.now() < deadline; idle += IDLE_POLL_MS) {
    await sleep(IDLE_POLL_MS)
    const stat = await readFile(`/proc/${pid}/stat`, 'utf8').catch(() => '')
    // After the name, which may hold any character.
    if (/^\) [RDT]/.test(stat.slice(stat.lastIndexOf(')')))) idle = 0
  }
}

/** Resolves when the program has read every key that was pressed for it so far. */
export async function waitUntilRead(x: XServer, window: number): Promise<void> {
  if (!(await answersPings(x, window))) {
    const [pid = 0] = await x.readNumbers(window, '_NET_WM_PID')
    return await waitUntilIdle(pid)
  }
  stamp += 1
  const mark = stamp
  await new Promise<void>((resolve) => {
    const finish = () => {
      clearTimeout(timer)
      x.off('event', onEvent)
      resolve()
    }
    const onEvent = ({ name, message_type, data }: XEvent) => {
      if (name === 'ClientMessage' && message_type === x.atoms.WM_PROTOCOLS && data?.[1] === mark) finish()
    }
    const timer = setTimeout(finish, PATIENCE_MS)
    x.on('event', onEvent)
    x.client.ChangeWindowAttributes(x.root, { eventMask: EVENT_MASK.substructure })
    const event = Buffer.alloc(32)
    event.set([CLIENT_MESSAGE, 32])
    const words = [window, x.atoms.WM_PROTOCOLS, x.atoms._NET_WM_PING, mark, window]
    for (const [index, word] of words.entries()) event.writeUInt32LE(word, 4 + index * 4)
    x.client.SendEvent(window, 0, 0, event)
  })
}
