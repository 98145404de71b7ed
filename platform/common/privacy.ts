import { execFile } from 'node:child_process'
import { promisify } from 'node:util'
import type { MediaAccessKind, Privacy } from '../types/services'

const WINDOWS_MICROPHONE_CONSENT = String.raw`HKCU\Software\Microsoft\Windows\CurrentVersion\CapabilityAccessManager\ConsentStore\microphone`
const MAC_PRIVACY = 'x-apple.systempreferences:com.apple.preference.security'

const SETTINGS_PAGES: Record<string, Partial<Record<MediaAccessKind | 'files', [string, ...string[]]>>> = {
  darwin: {
    microphone: ['open', `${MAC_PRIVACY}?Privacy_Microphone`],
    screen: ['open', `${MAC_PRIVACY}?Privacy_ScreenCapture`],
    files: ['open', `${MAC_PRIVACY}?Privacy_AllFiles`],
  },
  win32: { microphone: ['rundll32', 'url.dll,FileProtocolHandler', 'ms-settings:privacy-microphone'] },
}

/** Answers what the program printed. */
type Run = (command: string, args: string[]) => Promise<string>

const runProgram: Run = async (command, args) =>
  (await promisify(execFile)(command, args, { windowsHide: true })).stdout

/**
 * Windows keeps its one switch, the microphone's, in the registry. macOS tells only the capturing program, which is
 * the browser, and asks the user at the first capture. Linux desktops keep no such switches.
 */
export function createPrivacy(platform: NodeJS.Platform = process.platform, run = runProgram): Privacy {
  return {
    async getMediaAccessStatus(kind) {
      if (platform !== 'win32' || kind !== 'microphone') return 'unknown'
      const consent = await run('reg', ['query', WINDOWS_MICROPHONE_CONSENT, '/v', 'Value']).catch(() => '')
      if (/REG_SZ\s+Deny\b/.test(consent)) return 'denied'
      return /REG_SZ\s+Allow\b/.test(consent) ? 'granted' : 'unknown'
    },

    async openSettings(kind) {
      const page = SETTINGS_PAGES[platform]?.[kind]
      if (page) await run(page[0], page.slice(1))
    },
  }
}
