import { AppEmitter } from '../common/app-events'
import { Channels } from '../common/channels'
import { DrawnMenu } from '../common/drawn-menu'
import { Emitter } from '../common/emitter'
import { systemPath } from '../common/paths'
import { KeyedSecrets, openDesktopStore } from '../common/secrets'
import type { PathName } from '../types/app'
import type { Host } from '../types/host'

/** So far only the parts that need no browser. */
export function createChromiumHost(): Host {
  let userData: string | undefined
  const app = Object.assign(new AppEmitter(), {
    getPath: (name: PathName) => (name === 'userData' && userData) || systemPath(name),
    setPath(_name: 'userData', path: string) {
      userData = path
    },
  })
  return {
    app,
    ipc: new Channels(),
    menu: new DrawnMenu(() => {}),
    power: new Emitter(),
    windows: { getAll: () => [], getFocused: () => undefined },
    secrets: new KeyedSecrets(() => app.getPath('userData'), openDesktopStore, app),
  } as unknown as Host
}
