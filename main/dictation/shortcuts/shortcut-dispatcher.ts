/*
 * Looks up a triggered shortcut by its id and runs the matching action if its config allows it.
 * initialize must come first, as triggers are refused before it and again after cleanup. The
 * configs are replaced as a whole, so a trigger is judged by the list set last, and every outcome
 * is written to the operation's collector.
 */
import { OBS_LOGGER } from '@main/core/logger'
import { observeOperation } from '@main/core/observe'
import { ShortcutActionId, type ShortcutConfig } from '@shared/dictation/keys'
import { tryGetErrorMessage } from '@shared/log/errors'
import { ShortcutDefaultActions } from './shortcut-default-actions'

/** Hands each pressed shortcut to its action. */
export class ShortcutDispatcher {
  private static instance?: ShortcutDispatcher

  /**
   * Made at the first call and shared from then on; the constructor stays open for a dispatcher
   * with other actions.
   */
  static getInstance(): ShortcutDispatcher {
    ShortcutDispatcher.instance ??= new ShortcutDispatcher()
    return ShortcutDispatcher.instance
  }

  private readonly configs = new Map<string, ShortcutConfig>()
  private isInitialized = false

  constructor(private readonly actions = new ShortcutDefaultActions()) {}

  initialize(configs: readonly ShortcutConfig[]): Promise<void> {
    return observeOperation({
      event: 'shortcut.dispatcher.initialize',
      context: { configsCount: configs.length },
      handler: (collector) => {
        this.updateConfigs(configs)
        // Reads the flag before it is set below, so the first call reports "Initialized" and later
        // ones "Configs updated".
        collector.end({ status: 'success', message: this.isInitialized ? 'Configs updated' : 'Initialized' })
        this.isInitialized = true
      },
    })
  }

  /** Never rejects. */
  handleTrigger(id: string, state?: string): Promise<void> {
    return observeOperation({
      event: 'shortcut.dispatcher.trigger',
      context: { shortcutId: id, state },
      handler: async (collector) => {
        const refuse = (message: string) => collector.end({ status: 'fail', message })
        if (!this.isInitialized) return refuse('Not initialized')
        const config = this.configs.get(id)
        if (!config) return refuse('Unknown shortcut')
        if (!config.enabled) return collector.end({ status: 'cancel', message: 'Shortcut disabled' })
        // One time is taken here and passed along, so the action's record and a cancel notice
        // carry the same moment.
        const trigger = { id, state, timestamp: Date.now() }
        try {
          if (id === ShortcutActionId.DICTATION_TOGGLE) await this.actions.handleDictationToggle(trigger)
          else if (id === ShortcutActionId.DICTATION_CANCEL) await this.actions.handleDictationCancel(trigger)
          else return refuse('No handler for shortcut')
          // Says that the action has returned, not that a dictation began or ended; the action
          // records its own outcome separately.
          collector.end({ status: 'success', message: 'Trigger handled' })
        } catch (error) {
          const extra = { error: tryGetErrorMessage(error) }
          collector.end({ status: 'fail', message: 'Trigger handling failed', extra })
        }
      },
    })
  }

  updateConfigs(configs: readonly ShortcutConfig[]): void {
    // Ids missing from the new list are forgotten. If an id occurs twice the last config wins, so
    // the size logged below can be smaller than the list.
    this.configs.clear()
    for (const config of configs) this.configs.set(config.id, config)
    const context = { configsCount: this.configs.size }
    OBS_LOGGER.debug({ event: 'shortcut.dispatcher.configs', message: 'Configs updated', context })
  }

  getConfig = (id: string) => this.configs.get(id)
  /**
   * An unknown id counts as disabled.
   */
  isEnabled = (id: string) => this.configs.get(id)?.enabled ?? false
  getAllConfigs = () => [...this.configs.values()]

  cleanup(): Promise<void> {
    return observeOperation({
      event: 'shortcut.dispatcher.cleanup',
      handler: (collector) => {
        // Emptied along with the flag, so getConfig and isEnabled find nothing until the next
        // initialize.
        this.configs.clear()
        this.actions.cleanup()
        this.isInitialized = false
        collector.end({ status: 'success', message: 'Cleanup completed' })
      },
    })
  }
}
