/*
 * Builds the tray's menu from the texts and a runtime snapshot. The snapshot supplies the status
 * line, the reasons that disable entries, the stop entry and the recent files, so the menu has to
 * be built again when the state changes. Most commands are wrapped by inMainWindow, because they
 * need the main window; stopping a task and the developer commands are sent as they are.
 */
import type { MenuTexts } from '@shared/i18n/shell-texts'
import { buildDeveloperMenu, type MenuBuildOptions } from './application-menu'
import { MenuActionId } from './menu-action'
import { commandEntry, type MenuCommand, type MenuEntry } from './menu-entry'
import { resolveTrayDisabledReason } from './requirements'
import { type ActiveTask, MAX_RECENT_FILES, type MenuRuntimeSnapshot } from './runtime-state'

/**
 * Counted in UTF-16 units and without the dots, so a shortened label can reach 43.
 */
const MAX_MENU_LABEL_LENGTH = 40

/** The payload of `TRAY_OPEN_WINDOW`: the command to run once the main window is in front. */
export interface WrappedCommand {
  /**
   * keepAvailable judges a wrapped entry by this command and keeps the entry when there is none.
   */
  action?: MenuActionId
  payload?: unknown
}

/** The sections between the tray's Open and Quit entries. */
export function buildTrayMenu({ texts, runtime, isProduction }: MenuBuildOptions): MenuEntry[] {
  return [
    buildTrayStatusSection(texts, runtime),
    buildTrayTranscriptionSection(texts, runtime),
    ...buildTrayStopTaskSection(texts, runtime),
    buildTrayFileSection(texts, runtime),
    buildTraySettingsSection(texts),
    ...(isProduction ? [] : [buildDeveloperMenu(texts)]),
  ]
}

function inMainWindow(payload: WrappedCommand): MenuCommand {
  return { actionId: MenuActionId.TRAY_OPEN_WINDOW, payload }
}

/**
 * Disabled because it only informs.
 */
function buildTrayStatusSection(texts: MenuTexts, { activeTask }: MenuRuntimeSnapshot): MenuEntry {
  return { label: `${texts.tray.status}: ${getTrayStatusText(texts, activeTask)}`, enabled: false }
}

function getTrayStatusText({ tray }: MenuTexts, task: ActiveTask): string {
  // A task whose label is missing or empty is shown as idle.
  return tray.statusLabels[task] || tray.statusLabels.idle
}

function buildTrayTranscriptionSection({ tray, transcription }: MenuTexts, runtime: MenuRuntimeSnapshot): MenuEntry {
  const buildTrayActionItem = (action: MenuActionId, text: string): MenuEntry => {
    // One reason drives both the suffix and the enabled flag, so a disabled entry says why it is
    // disabled.
    const reason = resolveTrayDisabledReason(action, runtime)
    const label = reason ? `${text} (${tray.disabledReasons[reason]})` : text
    return { label, enabled: !reason, command: inMainWindow({ action }) }
  }
  const submenu = [
    buildTrayActionItem(MenuActionId.FILE_IMPORT_MEDIA, tray.fileTranscription),
    buildTrayActionItem(MenuActionId.TRANSCRIPTION_RECORD_AUDIO, transcription.recordAudio),
    buildTrayActionItem(MenuActionId.TRANSCRIPTION_RECORD_APP, transcription.recordApp),
    buildTrayActionItem(MenuActionId.TRANSCRIPTION_REALTIME, transcription.realtimeTranscription),
    buildTrayActionItem(MenuActionId.TRANSCRIPTION_REALTIME_APP, transcription.realtimeAppTranscription),
    buildTrayActionItem(MenuActionId.TRANSCRIPTION_GLOBAL, transcription.globalTranscription),
  ]
  // Left out rather than disabled when dictation is off, so no reason text exists for that case.
  if (runtime.isDictationEnabled) {
    submenu.push(buildTrayActionItem(MenuActionId.TRANSCRIPTION_VOICE_DICTATION, transcription.voiceDictation))
  }
  return { label: transcription.label, submenu }
}

function buildTrayStopTaskSection({ tray }: MenuTexts, { activeTask }: MenuRuntimeSnapshot): MenuEntry[] {
  // Only the two live tasks can be stopped from here. A recording outranks them in activeTask, so
  // while one runs beside a live task no stop entry appears.
  const canStop = activeTask === 'realtime' || activeTask === 'global'
  return canStop ? [commandEntry(tray.stopTask, MenuActionId.TRAY_STOP_TASK)] : []
}

function buildTrayFileSection(texts: MenuTexts, runtime: MenuRuntimeSnapshot): MenuEntry {
  return { label: texts.file.recentFiles, submenu: buildRecentFilesMenu(runtime, texts) }
}

function buildTraySettingsSection({ tray }: MenuTexts): MenuEntry {
  return { label: tray.settings, command: inMainWindow({ action: MenuActionId.VIEW_SETTINGS }) }
}

function buildRecentFilesMenu(runtime: MenuRuntimeSnapshot, texts: MenuTexts): MenuEntry[] {
  // A disabled placeholder keeps the submenu from being empty.
  if (runtime.recentFiles.length === 0) return [{ label: texts.file.noRecentFiles, enabled: false }]
  // The list is newest first, so the cut drops the oldest. Entries are blocked by isBusy, which
  // includes a file transcription, unlike the transcription section above.
  return runtime.recentFiles.slice(0, MAX_RECENT_FILES).map((file) => ({
    label: shorten(file.name),
    sublabel: file.path,
    toolTip: file.name,
    enabled: !runtime.isBusy,
    command: inMainWindow({ action: MenuActionId.FILE_RECENT_FILES, payload: file }),
  }))
}

/** Never leaves half of a surrogate pair behind, which the desktop would draw as a broken character. */
function shorten(name: string): string {
  if (name.length <= MAX_MENU_LABEL_LENGTH) return name
  // A high surrogate at the cut has lost its second half and is removed, leaving 39 units before
  // the dots. A low one there completes its pair and stays.
  return `${name.slice(0, MAX_MENU_LABEL_LENGTH).replace(/[\ud800-\udbff]$/, '')}...`
}
