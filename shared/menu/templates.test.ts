/*
 * Checks the menu templates as plain data, without a running desktop. Each test builds a menu from
 * the default runtime state with a few overrides, then compares labels and flags. The cases cover
 * the sections per platform, the tray's reasons and status, the recent files, the pruning of
 * unavailable entries and the choice of language.
 */
import { getI18nTexts } from '@shared/i18n/shell-texts'
import { expect, test } from 'vitest'
import { buildApplicationMenu, type MenuBuildOptions } from './application-menu'
import { isCommandAvailable, keepAvailable } from './availability'
import type { MenuEntry } from './menu-entry'
import { createMenuRuntimeSnapshot, DEFAULT_MENU_RUNTIME_STATE, type MenuRuntimeState } from './runtime-state'
import { buildTrayMenu } from './tray-menu'

/**
 * Everything that resolveTrayDisabledReason asks for before it looks at running tasks, so that a
 * case can test one obstacle alone.
 */
const READY = { hasMicrophonePermission: true, hasScreenPermission: true, isModelAvailable: true }

/**
 * Dictation is disabled in the snapshot. The rest is spread last, so it can replace any option,
 * even the runtime.
 */
function options(state: Partial<MenuRuntimeState> = {}, rest: Partial<MenuBuildOptions> = {}): MenuBuildOptions {
  const runtime = createMenuRuntimeSnapshot({ ...DEFAULT_MENU_RUNTIME_STATE, ...state }, false)
  return { texts: getI18nTexts('en').menu, platform: 'linux', isProduction: true, runtime, ...rest }
}
/**
 * A separator has neither label nor role and shows as "-".
 */
const labels = (entries: MenuEntry[] = []) => entries.map((entry) => entry.label ?? entry.role ?? '-')
/**
 * A missing menu throws here, which fails the test at the lookup.
 */
const submenu = (menu: MenuEntry[], label: string) => menu.find((entry) => entry.label === label)!.submenu!
const file = (name: string) => ({ id: '1', name, path: `/${name}`, lastAccessed: 0, type: 'audio' as const })

test.each([
  ['darwin', true, ['Quillmere', 'Edit', 'Window', 'Help'], ['Documentation', 'Send Feedback']],
  ['win32', false, ['File', 'Edit', 'Help', 'Developer'], ['About Quillmere', '-', 'Documentation', 'Send Feedback']],
])('the application menu on %s', (platform, isProduction, sections, help) => {
  const menu = buildApplicationMenu(options({}, { platform, isProduction }))
  expect(labels(menu)).toEqual(sections)
  expect(labels(submenu(menu, 'Help'))).toEqual(help)
})

// The columns are the state, the suffix of the file entry, the suffix of the recording entry, the
// status and whether a stop entry is offered. In the first case only the recording lacks a
// permission, so the file entry names the model instead.
test.each([
  ['a missing permission comes first', {}, ' (Download Model)', ' (Requires Permission)', 'Idle', false],
  ['a file task blocks nothing', { ...READY, isTranscribing: true }, '', '', 'Idle', false],
  [
    'a dialog that waits is in the way, and no more',
    { ...READY, isOccupied: true },
    ' (Task Running)',
    ' (Task Running)',
    'Idle',
    false,
  ],
  [
    'a live task can be stopped',
    { ...READY, isRealtimeRunning: true },
    ' (Task Running)',
    ' (Task Running)',
    'Realtime',
    true,
  ],
  [
    'a recording outranks a live task',
    { ...READY, isModelAvailable: false, isRecording: true, isGlobalRealtimeRunning: true },
    ' (Download Model)',
    ' (Download Model)',
    'Recording',
    false,
  ],
])('tray: %s', (_rule, state, fileReason, recordReason, status, canStop) => {
  // The first two entries are file transcription and audio recording; an empty suffix means that
  // the entry must be enabled.
  const menu = buildTrayMenu(options(state))
  expect(submenu(menu, 'Transcription').slice(0, 2)).toMatchObject([
    { label: `File Transcription${fileReason}`, enabled: !fileReason },
    { label: `Record Audio${recordReason}`, enabled: !recordReason },
  ])
  expect(menu[0]?.label).toBe(`Status: ${status}`)
  expect(labels(menu).includes('Stop Current Task')).toBe(canStop)
})

test('recent files are limited, shortened and held back while a task runs', () => {
  // Twelve names for ten places. The first just fits with 40 characters and the second is one too
  // long. The third has 39 letters and an emoji of two UTF-16 units, so a cut at 40 would split
  // the emoji.
  const names = ['a'.repeat(40), 'b'.repeat(41), `${'c'.repeat(39)}🎙`, ...'defghijkl']
  const entries = submenu(
    buildTrayMenu(options({ recentFiles: names.map(file), isTranscribing: true })),
    'Recent Files',
  )
  expect(entries).toHaveLength(10)
  expect(labels(entries).slice(0, 3)).toEqual([names[0], `${'b'.repeat(40)}...`, `${'c'.repeat(39)}...`])
  // The tooltip keeps the full name. The entry is disabled because a file transcription counts as
  // busy.
  expect(entries[1]).toMatchObject({ toolTip: names[1], enabled: false })
  expect(submenu(buildTrayMenu(options()), 'Recent Files')).toEqual([{ label: 'No Recent Files', enabled: false }])
})

test('entries without anything behind them go, with their separators and emptied menus', () => {
  // hasAccount is left out and so false, which makes the feedback entry go in each of these cases.
  const shown = (menu: MenuEntry[], hasWebsite = false) =>
    keepAvailable(menu, (actionId) => isCommandAvailable(actionId, { hasWebsite }))
  const mac = buildApplicationMenu(options({}, { platform: 'darwin' }))

  // The separator after About must go too, since nothing follows it any more.
  expect(labels(submenu(shown(buildApplicationMenu(options())), 'Help'))).toEqual(['About Quillmere'])
  // Without About, the macOS Help menu is left empty and disappears as a whole.
  expect(labels(shown(mac))).not.toContain('Help')
  expect(labels(submenu(shown(mac, true), 'Help'))).toEqual(['Documentation'])
  // This submenu is empty from the start and stays because it has a role.
  expect(labels(submenu(shown(mac), 'Quillmere'))).toContain('services')
  // The tray wraps its commands, so this also checks that the wrapped one decides.
  const tray = labels(submenu(shown(buildTrayMenu(options(READY))), 'Transcription'))
  expect(tray).toEqual(expect.arrayContaining(['File Transcription', 'Record App', 'Global Transcription']))
  // Missing because dictation is disabled in the snapshot, not because the command is unavailable.
  expect(tray).not.toContain('Voice Dictation')
})

// Only the exact code "zh" selects the Chinese texts. "constructor" is a name that plain objects
// inherit, so a bare property lookup would find a function instead of falling back to English.
test.each([
  ['zh', 'Quillmere AI', '文件'],
  ['zh-CN', 'Quillmere', 'File'],
  ['constructor', 'Quillmere', 'File'],
])('the texts for "%s"', (language, title, fileMenu) => {
  expect(getI18nTexts(language)).toMatchObject({ backend: { tray: { title } }, menu: { file: { label: fileMenu } } })
})
