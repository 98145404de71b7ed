/*
 * Reads the helper's text answers into booleans, window records, screen points and permission
 * flags. An answer or window line that begins with 'ERROR:' becomes an exception before its values
 * are read, so a failure can't pass for a value. Positions take a second step, from the helper's
 * upward y axis to window coordinates, for which the displays are needed.
 */
import type { Display } from '@platform'
import type { PermissionStatus, ScreenPoint, WindowInfo } from '@shared/dictation/helper-protocol'

// Only the log and the developer's tools show these.
const COMMAND_FAILED = 'The helper failed: '
const WINDOW_FAILED = 'Reading the window failed: '
const LOCATION_FAILED = 'Unreadable position: '

export const isExecFailed = (output: string) => output.startsWith('ERROR:')

export function throwIfCliError(output: string): void {
  if (isExecFailed(output)) throw new Error(COMMAND_FAILED + output)
}

export function parseBooleanOutput(output: string): boolean {
  throwIfCliError(output)
  return output.trim() === 'TRUE'
}

/**
 * A value runs to the next ';' or to the end of the line.
 */
const WINDOW_FIELD = /(appName|appId|isOnscreen|layer|memoryUsage|bounds|isActive):([^;]+)(?:;|$)/g
const ACTIVE_VALUES = new Map([
  ['true', true],
  ['1', true],
  ['false', false],
  ['0', false],
])

function parseBounds(text: string): WindowInfo['bounds'] {
  const numbers = text.split(',').map((piece) => Number.parseFloat(piece))
  // Four numbers or nothing: '0,0,800,600' is read, '0,0,800' gives undefined.
  return numbers.length === 4 && !numbers.some(Number.isNaN) ? (numbers as WindowInfo['bounds']) : undefined
}

export function parseWindowInfoByLine(line: string): WindowInfo | undefined {
  if (!line) return undefined
  if (isExecFailed(line)) throw new Error(WINDOW_FAILED + line)
  const fields = new Map([...line.matchAll(WINDOW_FIELD)].map(([, name = '', value = '']) => [name, value]))
  // The title is what remains once the known fields are cut out:
  // 'winTitle:Notes;appName:Editor;layer:0' leaves 'winTitle:Notes;', which ends as 'Notes'.
  const title = line.replace(WINDOW_FIELD, '').trim()
  const isActive = ACTIVE_VALUES.get(fields.get('isActive') ?? '')
  const bounds = parseBounds(fields.get('bounds') ?? '')
  return {
    winTitle: title.replace(/^winTitle:/, '').replace(/;$/, ''),
    appName: fields.get('appName') ?? '',
    appId: fields.get('appId') ?? '',
    isOnscreen: fields.get('isOnscreen'),
    layer: fields.get('layer'),
    memoryUsage: fields.get('memoryUsage'),
    ...(isActive !== undefined && { isActive }),
    ...(bounds && { bounds }),
  }
}

export function parseAllWindowsOutput(output?: string): WindowInfo[] {
  const lines = (output ?? '').split('\n').filter((line) => line.trim())
  // A single line with 'ERROR:' makes the whole list throw.
  return lines.flatMap((line) => parseWindowInfoByLine(line) ?? [])
}

/** The y axis points up, from the bottom of the lowest display; both are in the screen's own pixels. */
export function parseLocationOutputRaw(output: string): ScreenPoint {
  throwIfCliError(output)
  const [x, y] = [/x:([^;]*)/, /y:([^;]*)/].map((pattern) => pattern.exec(output)?.[1])
  if (x === undefined || y === undefined) throw new Error(LOCATION_FAILED + output)
  return { x: Number.parseFloat(x), y: Number.parseFloat(y) }
}

type Screen = Pick<Display, 'bounds' | 'scaleFactor'>

/** To the coordinates that windows are placed in: from the top left, in points. */
export function convertCocoaToScreenCoordinates(location: ScreenPoint, displays: readonly Screen[]): ScreenPoint {
  // The lowest edge of the displays in pixels, where the helper's y is 0. With one display of 1440
  // x 900 at scale 2 it is 1800, so (200, 1600) flips to (200, 200) and ends as (100, 100).
  const bottom = Math.max(...displays.map(({ bounds, scaleFactor }) => (bounds.y + bounds.height) * scaleFactor))
  const [x, y] = [location.x, bottom - location.y]
  const isOn = ({ bounds, scaleFactor }: Screen) => {
    // The right and bottom edges are excluded, so a point on the border between two displays of
    // equal scale doesn't match both.
    const [left, top] = [x / scaleFactor - bounds.x, y / scaleFactor - bounds.y]
    return left >= 0 && top >= 0 && left < bounds.width && top < bounds.height
  }
  // A point on no display is scaled like one on the first display.
  const { scaleFactor = 1 } = displays.find(isOn) ?? displays[0] ?? {}
  return { x: x / scaleFactor, y: y / scaleFactor }
}

export function parseLocationOutput(output: string, displays: readonly Screen[]): ScreenPoint {
  return convertCocoaToScreenCoordinates(parseLocationOutputRaw(output), displays)
}

export function parsePermissionStatusOutput(output: string): PermissionStatus {
  throwIfCliError(output)
  const status: PermissionStatus = { accessibility: false }
  for (const line of output.split('\n')) {
    const [name, value] = line.trim().split(':')
    // Other names are skipped, and microphone and screenRecording stay unset when the helper
    // doesn't report them.
    if (name === 'accessibility' || name === 'microphone' || name === 'screenRecording') status[name] = value === 'TRUE'
  }
  return status
}
