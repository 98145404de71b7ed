import * as library from 'plyr'

// The package has a default export, but its types describe an older module format.
export type Plyr = InstanceType<typeof import('plyr')>
export const Plyr = Reflect.get(library, 'default') as typeof import('plyr')
export type { PlyrEventMap } from 'plyr'
