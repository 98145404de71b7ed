/*
 * Keeps the chosen theme and the system's preference, and turns the two into the light or dark
 * look of the page. A choice is stored, marked on the document and then sent to the main process,
 * while a system change only updates the page, and only under "auto". The init action must run
 * once the page is up, since nothing follows the system before it.
 */
import { ipcAction } from '@renderer/ipc/action'
import { create } from 'zustand'
import { persist } from 'zustand/middleware'
import { useShallow } from 'zustand/react/shallow'
import { isOneOf, savedAs } from './persistence'

export type EffectiveTheme = 'light' | 'dark'
export type Theme = EffectiveTheme | 'auto'

interface ThemeStore {
  theme: Theme
  /** What the system prefers, as last seen. */
  systemTheme: EffectiveTheme
  actions: {
    /** Completes when the main process, which colours new windows, has been told. */
    setTheme(theme: Theme): Promise<void>
    setSystemTheme(systemTheme: EffectiveTheme): void
    getEffectiveTheme(): EffectiveTheme
    toggleTheme(): void
    syncThemeToDom(theme: EffectiveTheme): void
    init(): Promise<void>
  }
}

/**
 * With "auto" and a dark system this gives "dark"; with "light" the system does not matter.
 */
const effectiveTheme = ({ theme, systemTheme }: ThemeStore) => (theme === 'auto' ? systemTheme : theme)

/** The main page sets the same two marks before its styles load. */
function syncThemeToDom(theme: EffectiveTheme): void {
  document.documentElement.classList.toggle('dark', theme === 'dark')
  document.documentElement.dataset.theme = theme
}

export const useThemeStore = create<ThemeStore>()(
  persist(
    (set, get): ThemeStore => {
      // Kept outside the state, so it is neither saved nor seen by subscribers.
      let darkPreference: MediaQueryList | undefined
      const readSystemTheme = () => get().actions.setSystemTheme(darkPreference?.matches ? 'dark' : 'light')
      const apply = async () => {
        const theme = effectiveTheme(get())
        // The page changes before the IPC call is awaited, so it does not wait for the main
        // process.
        syncThemeToDom(theme)
        await ipcAction.feature.setTheme(theme)
      }
      return {
        theme: 'light',
        systemTheme: 'light',
        actions: {
          syncThemeToDom,
          getEffectiveTheme: () => effectiveTheme(get()),
          setTheme(theme) {
            set({ theme })
            return apply()
          },
          setSystemTheme(systemTheme) {
            set({ systemTheme })
            if (get().theme === 'auto') syncThemeToDom(systemTheme)
          },
          toggleTheme() {
            // Leaves "auto" behind: under "auto" on a dark system, a toggle sets a fixed "light".
            void get().actions.setTheme(effectiveTheme(get()) === 'dark' ? 'light' : 'dark')
          },
          init() {
            // Lets init run again without two listeners; the first time there is nothing to
            // remove.
            darkPreference?.removeEventListener('change', readSystemTheme)
            darkPreference = window.matchMedia('(prefers-color-scheme: dark)')
            darkPreference.addEventListener('change', readSystemTheme)
            // Has to come before apply, which under "auto" would otherwise use the preference last
            // seen.
            readSystemTheme()
            return apply()
          },
        },
      }
    },
    savedAs<ThemeStore>('theme-storage', {
      checks: { theme: isOneOf(['light', 'dark', 'auto']), systemTheme: isOneOf(['light', 'dark']) },
    }),
  ),
)

/**
 * The rest object is new on each call, so useShallow is needed to compare its fields.
 */
export const useThemeDataSelector = () => useThemeStore(useShallow(({ actions, ...data }) => data))
export const useThemeActionsSelector = () => useThemeStore((store) => store.actions)
