/*
 * Takes the list of chosen shortcuts, writes it to a file, hands it to the dispatcher and has the
 * command-line helper watch the keys. Lists are handled one at a time, and the last one that
 * succeeded is remembered so that an equal one costs nothing. Triggers travel the other way, from
 * the helper through the callback set in the constructor to the dispatcher. The bindings kept here
 * answer the queries and tell the next rebind whether keys were in use.
 */
import { join } from 'node:path'
import { isDeepStrictEqual } from 'node:util'
import { CONFIG } from '@main/core/config'
import { syncDispatchAction } from '@main/core/events/sync-dispatch.action'
import { writeFileAtomic } from '@main/core/files'
import { OBS_LOGGER } from '@main/core/logger'
import { observeOperation } from '@main/core/observe'
import { CliAction } from '@main/dictation/cli/cli.action'
import { ShortcutConverter } from '@main/dictation/cli/shortcut-converter'
import type { DesktopConsent } from '@shared/dictation/desktop-consent'
import type { ShortcutFileEntry } from '@shared/dictation/helper-protocol'
import {
  PRESET_SHORTCUTS,
  ShortcutActionId,
  ShortcutCategory,
  type ShortcutConfig,
  type StandardShortcut,
  TriggerType,
} from '@shared/dictation/keys'
import { tryGetErrorMessage } from '@shared/log/errors'
import { IpcMainSendType as Channel } from '@shared/types/ipc'
import pLimit from 'p-limit'
import { ShortcutDispatcher } from './shortcut-dispatcher'

export interface ShortcutBindingInfo {
  id: ShortcutActionId
  category: ShortcutCategory
  shortcut: StandardShortcut
  enabled: boolean
}

/** Escape ends a dictation, and the program in front gets it too. */
const CANCEL_BINDING: ShortcutConfig = {
  id: ShortcutActionId.DICTATION_CANCEL,
  name: 'Cancel dictation',
  description: 'Ends a dictation without typing it',
  triggerType: TriggerType.ESC,
  keys: [],
  enabled: true,
  category: ShortcutCategory.DICTATION,
  priority: 100,
  interception: false,
}

/** Escape is bound exactly while dictation has a key of its own. */
export function injectDictationCancelBinding(configs: readonly ShortcutConfig[]): ShortcutConfig[] {
  // An enabled toggle alone becomes toggle and cancel. A list that brings its own cancel entry
  // keeps it, and without an enabled toggle such an entry is taken out.
  const toggle = configs.find(({ id }) => id === ShortcutActionId.DICTATION_TOGGLE)
  if (!toggle?.enabled) return configs.filter(({ id }) => id !== ShortcutActionId.DICTATION_CANCEL)
  if (configs.some(({ id }) => id === ShortcutActionId.DICTATION_CANCEL)) return [...configs]
  return [...configs, CANCEL_BINDING]
}

/**
 * Custom keys are joined as they stand, so "ctrl" and "A" give "ctrl+A" and no keys give an empty
 * string; the other types are looked up for the platform.
 */
export function standardShortcutToString({ triggerType, keys }: StandardShortcut, platform = CONFIG.platform): string {
  return triggerType === TriggerType.CUSTOM ? keys.join('+') : PRESET_SHORTCUTS[platform][triggerType]
}

/**
 * Missing press times are written as 0. A missing interception becomes true, while an explicit
 * false stays false, as Escape needs.
 */
const toFileEntry = ({ id, shortcut, enabled }: ShortcutBindingInfo): ShortcutFileEntry => ({
  id,
  key: standardShortcutToString(shortcut),
  longPress: shortcut.longPress || 0,
  doubleClick: shortcut.doubleClick || 0,
  enabled,
  interception: shortcut.interception ?? true,
})

const toBinding = (config: ShortcutConfig): ShortcutBindingInfo => {
  const { id, category, enabled } = config
  return { id, category, enabled, shortcut: ShortcutConverter.fromFrontend(config) }
}

/** Binds the keys that the pages chose, everywhere on the desktop. */
export class ShortcutAction {
  static readonly shared = new ShortcutAction()

  /**
   * Holds the list of the last rebind that got an answer from the helper, even a refusal; after a
   * thrown error the earlier list stays.
   */
  private bindings = new Map<string, ShortcutBindingInfo>()
  /** Absent after a list that failed. */
  private bound?: readonly ShortcutConfig[] = []
  private readonly enqueue = pLimit(1)

  constructor(
    private readonly cli = CliAction.shared,
    private readonly dispatcher = ShortcutDispatcher.getInstance(),
  ) {
    // Set up once, at construction; later rebinds change only what the dispatcher knows.
    cli.onShortcutTrigger((id, state) => dispatcher.handleTrigger(id, state))
  }

  /**
   * Answers false when a key was refused or the list could not be stored. The list that is bound already is not bound
   * again; one that failed is.
   */
  rebindAllShortcuts(configs: readonly ShortcutConfig[]): Promise<boolean> {
    // One list after the other, so that the file and the keyboard agree.
    return this.enqueue(async () => {
      // The remembered list starts out empty, so a first empty list counts as bound and touches
      // neither file nor helper.
      if (isDeepStrictEqual(configs, this.bound)) {
        const context = { bindingsCount: configs.length }
        OBS_LOGGER.info({ event: 'shortcut.rebind.skip', message: 'Bindings not changed, skip rebind', context })
        return true
      }
      const isBound = await this.rebind(configs)
      // A copy, because a caller that changed its own array later would otherwise change the
      // remembered one too, and the new list would be skipped as equal. Undefined equals no list,
      // so the same one is tried again after a failure.
      this.bound = isBound ? structuredClone(configs) : undefined
      return isBound
    })
  }

  checkShortcutConflict(shortcut: StandardShortcut): Promise<{ hasConflict: boolean; conflictInfo: string }> {
    return this.cli.checkShortcutConflict(shortcut)
  }

  getDesktopConsent(): Promise<DesktopConsent | undefined> {
    return this.cli.getDesktopConsent()
  }

  getShortcutBinding(id: string): ShortcutBindingInfo | undefined {
    return this.bindings.get(id)
  }

  getAllShortcutBindings(): ShortcutBindingInfo[] {
    return [...this.bindings.values()]
  }

  getShortcutBindingsByType(category: ShortcutCategory): ShortcutBindingInfo[] {
    return this.getAllShortcutBindings().filter((binding) => binding.category === category)
  }

  private rebind(configs: readonly ShortcutConfig[]): Promise<boolean> {
    return observeOperation({
      event: 'shortcut.rebind',
      context: { bindingsCount: configs.length },
      handler: async (collector) => {
        try {
          const processed = injectDictationCancelBinding(configs)
          const next = processed.map(toBinding)
          // Must be read before the bindings are replaced below, as it asks about the previous
          // list.
          const hadEnabled = this.getAllShortcutBindings().some(({ enabled }) => enabled)
          const enabledIds = next.flatMap(({ id, enabled }) => (enabled ? [id] : []))
          const path = join(CONFIG.dirs.appDir, 'shortcut.json')
          // The file comes first, since the helper is given its path.
          await writeFileAtomic(path, JSON.stringify(next.map(toFileEntry), null, 2))
          // The first key may come before the helper has answered.
          await this.dispatcher.initialize(processed)
          // With no key enabled now or before, there is nothing to tell the helper. If one was
          // enabled before, it is still called, so that it drops the old keys.
          const isApplied = enabledIds.length === 0 && !hadEnabled ? true : await this.cli.startShortcutMonitor(path)
          this.bindings = new Map(next.map((binding) => [binding.id, binding]))
          // The windows hear only of keys that are really bound, so a refused or empty list sends
          // nothing.
          if (isApplied && enabledIds.length > 0) {
            syncDispatchAction.dispatch(Channel.ShortcutCustomRegistered, enabledIds)
          }
          const context = { enabledCount: enabledIds.length }
          collector.end({ status: isApplied ? 'success' : 'fail', message: 'Rebind shortcuts completed', context })
          return isApplied
        } catch (error) {
          // An error, for instance from writing the file, becomes false, so callers see it just
          // like a refused key.
          const extra = { error: tryGetErrorMessage(error) }
          collector.end({ status: 'fail', message: 'Rebind shortcuts failed', extra })
          return false
        }
      },
    })
  }
}
