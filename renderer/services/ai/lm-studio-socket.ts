import { ipcAction } from '@renderer/ipc/action'
import type { AiTarget } from '@shared/ai/relay'
import { I18nKey } from '@shared/i18n/keys'

// The build puts this module in the place of the one that gives LM Studio's client its socket.

const { aiRelay } = ipcAction

const targets = new Map<string, AiTarget>()
let connections = 0

/** An address for LM Studio's client that stands for a service, until the connections to it are closed. */
export function addressFor(target: AiTarget): { address: string; close(): void } {
  const host = `lm-studio-${++connections}.invalid`
  targets.set(host, target)
  return {
    address: `ws://${host}`,
    close() {
      targets.delete(host)
      for (const socket of [...open]) if (socket.host === host) socket.close()
    },
  }
}

const open = new Set<WebSocket>()

class WebSocket extends EventTarget {
  readonly host: string
  private readonly id = crypto.randomUUID()

  constructor(address: string) {
    super()
    this.host = new URL(address).host
    open.add(this)
    void this.run()
  }

  send(text: string): void {
    void aiRelay.write(this.id, text).catch(() => this.close())
  }

  close(): void {
    if (!open.delete(this)) return
    void aiRelay.abort(this.id).catch(() => {})
    // Later, as from a real socket: the client closes while it hears of an error, and reports what it hears first.
    queueMicrotask(() => this.dispatchEvent(new Event('close')))
  }

  private async run(): Promise<void> {
    try {
      const target = targets.get(this.host)
      if (!target) return
      await aiRelay.openSocket(this.id, target, 'serviceId' in target ? 'chat' : 'models')
      this.dispatchEvent(new Event('open'))
      for (let messages = await aiRelay.read(this.id); messages; messages = await aiRelay.read(this.id)) {
        for (const data of messages) this.dispatchEvent(new MessageEvent('message', { data }))
      }
      // Whoever is done closes the socket here first.
      if (open.has(this)) throw new Error(I18nKey.aiChat.failure.cutOff)
    } catch (error) {
      this.dispatchEvent(Object.assign(new Event('error'), { error }))
    } finally {
      this.close()
    }
  }
}

export { WebSocket }

export function generateRandomBase64(bytes: number): string {
  return btoa(String.fromCharCode(...crypto.getRandomValues(new Uint8Array(bytes))))
}

export const terminalSize = () => ({ columns: 80, rows: 24 })

/** Only for pictures, which no chat sends. */
export function readFileAsBase64(): never {
  throw new Error('Pages read no files')
}
