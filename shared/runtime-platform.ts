/**
 * Finds out which system and processor the code runs on, in Node as well as in a page. The
 * resolvers take the host as an argument, with the global object as default, and reduce what they
 * find to a few known values. The flags at the end are computed once, on import.
 */
export type RuntimePlatform = 'darwin' | 'win32' | 'linux'
export type RuntimeArch = 'arm64' | 'x64'

export interface PlatformFlags {
  isMacPlatform: boolean
  isWindowsPlatform: boolean
}

/** What a process can tell about its machine: Node has `process`, a page its user agent and a value from the bridge. */
export interface RuntimeHost {
  process?: { platform?: string; arch?: string }
  navigator?: { userAgent?: string }
  __QM_PROCESS_ARCH__?: string
}

export function resolveRuntimePlatform(host: RuntimeHost = globalThis): RuntimePlatform {
  const platform = host.process?.platform
  // A platform named by the process outranks the user agent; "freebsd" would count as "linux".
  if (platform) return platform === 'darwin' || platform === 'win32' ? platform : 'linux'
  const agent = host.navigator?.userAgent?.toLowerCase() ?? ''
  if (agent.includes('mac os x') || agent.includes('macintosh')) return 'darwin'
  return agent.includes('windows') ? 'win32' : 'linux'
}

export function resolveRuntimeArch(host: RuntimeHost = globalThis): RuntimeArch {
  return (host.__QM_PROCESS_ARCH__ ?? host.process?.arch) === 'arm64' ? 'arm64' : 'x64'
}

export function platformFlagsOf(platform: string): PlatformFlags {
  return { isMacPlatform: platform === 'darwin', isWindowsPlatform: platform === 'win32' }
}

export const runtimePlatformFlags = platformFlagsOf(resolveRuntimePlatform())
/**
 * In a page, the bridge must have set its value before this module loads.
 */
export const isMacArm64 = runtimePlatformFlags.isMacPlatform && resolveRuntimeArch() === 'arm64'
