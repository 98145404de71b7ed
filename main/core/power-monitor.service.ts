import { type PowerEventName, power } from '@platform'
import { OBS_LOGGER } from './logger'

const POWER_EVENTS: PowerEventName[] = ['lock-screen', 'unlock-screen', 'suspend', 'resume']
const MAX_EVENTS = 50

export interface PowerEvent {
  type: PowerEventName
  /** Milliseconds since the epoch. */
  timestamp: number
}

/** A short memory of sleep and screen locks, by which a recorder tells why its capture ended. */
export class SystemPowerMonitorService {
  private events: PowerEvent[] = []

  constructor() {
    for (const type of POWER_EVENTS) power.on(type, () => this.record({ type, timestamp: Date.now() }))
  }

  getEventsSince(time: number): PowerEvent[] {
    return Number.isFinite(time) ? this.events.filter(({ timestamp }) => timestamp >= time) : []
  }

  private record(event: PowerEvent): void {
    this.events = [...this.events, event].slice(-MAX_EVENTS)
    OBS_LOGGER.info({ event: 'system.power.event', message: 'System power event recorded', context: { ...event } })
  }
}

export const systemPowerMonitorService = new SystemPowerMonitorService()
