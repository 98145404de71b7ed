/*
 * Describes the windows of an X server as text, one line each, and brings a chosen one to the
 * front. The list and the focused window share describe(), which turns a window into name:value
 * pairs joined by semicolons. activeWindow() serves both to mark the active one and to tell when
 * focusing has succeeded.
 */
import { readFile } from 'node:fs/promises'
import { setTimeout as sleep } from 'node:timers/promises'
import { ask, type XServer } from '@platform/linux/x11-server'
import { listSourceWindows, type SourceWindow } from '@platform/linux/x11-sources'
import { WINDOW_CLOSED } from '@shared/dictation/helper-protocol'

const FOCUS_MS = 1000
const FOCUS_POLL_MS = 5
/** A taskbar's word counts; that of another program may be refused. */
const AS_TASKBAR = 2
const ALL_WORKSPACES = 0xffffffff
const PAGE_BYTES = 4096

/**
 * Line breaks separate the windows in the list, so one within a title would begin a false entry.
 */
const clean = (text: string) => text.replace(/[\r\n\0]+/g, ' ')

/**
 * The second number in statm counts the resident pages. A process that is gone or can't be read
 * yields 0 instead of an error.
 */
async function memoryOf(pid: number): Promise<number> {
  const [, pages = 0] = (await readFile(`/proc/${pid}/statm`, 'utf8').catch(() => '')).split(' ').map(Number)
  return pages * PAGE_BYTES
}

export async function activeWindow(x: XServer): Promise<number> {
  const [id = 0] = await x.readNumbers(x.root, '_NET_ACTIVE_WINDOW')
  return id
}

/** The title comes first, and no field is left out: of two with one name the later counts, so no title can forge one. */
async function describe(x: XServer, { id, title, program, pid }: SourceWindow, active: number): Promise<string> {
  // If one of these fails, the whole description does: listWindows() drops the line, and
  // describeFocusedWindow() passes the error on.
  const [{ mapState }, size, corner] = await Promise.all([
    ask<{ mapState: number }>((reply) => x.client.GetWindowAttributes(id, reply)),
    ask<{ width: number; height: number }>((reply) => x.client.GetGeometry(id, reply)),
    ask<{ destX: number; destY: number }>((reply) => x.client.TranslateCoordinates(id, x.root, 0, 0, reply)),
  ])
  const fields = {
    winTitle: clean(title),
    appName: clean(program).replaceAll(';', ' ') || 'unknown',
    appId: id,
    isOnscreen: mapState === 2,
    layer: 0,
    memoryUsage: await memoryOf(pid),
    bounds: [corner.destX, corner.destY, size.width, size.height],
    isActive: id === active,
  }
  return Object.entries(fields)
    .map(([name, value]) => `${name}:${value}`)
    .join(';')
}

export async function listWindows(x: XServer): Promise<string> {
  const [windows, active] = [await listSourceWindows(x), await activeWindow(x)]
  // A window may close meanwhile.
  const lines = await Promise.all(windows.map((window) => describe(x, window, active).catch(() => '')))
  return lines.filter(Boolean).join('\n')
}

export async function describeFocusedWindow(x: XServer): Promise<string> {
  const active = await activeWindow(x)
  const window = (await listSourceWindows(x)).find(({ id }) => id === active)
  if (!window) throw new Error('No active window found')
  return await describe(x, window, active)
}

/** Also from another workspace, and when it is minimised. */
export async function focusWindow(x: XServer, id: number): Promise<void> {
  if (!(await x.readNumbers(x.root, '_NET_CLIENT_LIST')).includes(id)) throw new Error(WINDOW_CLOSED)
  const [[workspace], [current]] = await Promise.all([
    x.readNumbers(id, '_NET_WM_DESKTOP'),
    x.readNumbers(x.root, '_NET_CURRENT_DESKTOP'),
  ])
  // A window that names no workspace, or is shown on all of them, needs no switch. Otherwise the
  // switch is asked for before the window is activated.
  if (workspace !== undefined && workspace !== current && workspace !== ALL_WORKSPACES) {
    x.request(x.root, '_NET_CURRENT_DESKTOP', workspace)
  }
  x.request(id, '_NET_ACTIVE_WINDOW', AS_TASKBAR)
  // The request brings no result of its own, so the active window is polled, with up to 200 sleeps
  // of 5 ms. Only the sleeps are counted, so slow answers of the X server make the wait longer
  // than a second.
  for (let waited = 0; (await activeWindow(x)) !== id; waited += FOCUS_POLL_MS) {
    if (waited >= FOCUS_MS) throw new Error('The desktop did not bring the window to the front')
    await sleep(FOCUS_POLL_MS)
  }
}
