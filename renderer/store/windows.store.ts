/*
 * Holds which dialogs are open, which windows have lost the focus, and where the settings dialog
 * should land. The flags in `closedModals` give both the initial state and the `Modals` type, so a
 * new dialog starts with an entry there. Changes go through the actions, which merge small patches
 * into the state, and components subscribe through the selector hooks at the end.
 */
import { SettingTabType } from '@shared/types/enums'
import { Windows } from '@shared/types/windows'
import { create } from 'zustand'
import { useShallow } from 'zustand/react/shallow'

export type BenchmarkEntrySource = 'default' | 'onboarding'

/** A recording or live-transcription dialog stays open while its activity runs, so its flag also means "running". */
const closedModals = {
  recordMicroModal: false,
  recordAppModal: false,
  realtimeMicrophoneModal: false,
  realtimeAppModal: false,
  globalRealtimeModal: false,
  settingModal: false,
  dictationModal: false,
  dictationHistoryModal: false,
  userInfoModal: false,
  performanceBenchmarkModal: false,
  exportCaptionModal: false,
  whatsNewModal: false,
}

type Modals = typeof closedModals

interface WindowsData extends Modals {
  /** True while that window has lost the focus. */
  windowsFocus: Record<Windows, boolean>
  settingTabType: SettingTabType
  /** The settings item to scroll to and highlight. */
  settingAnchor: string | null
  performanceBenchmarkEntrySource: BenchmarkEntrySource
}

type SetWindowsData = (change: Partial<WindowsData> | ((data: WindowsData) => Partial<WindowsData>)) => void

function windowsActions(set: SetWindowsData) {
  // Makes a setter for one flag. The patch holds that key alone, so opening one dialog does not
  // close another.
  const setterOf = (modal: keyof Modals) => (isOpen: boolean) => set({ [modal]: isOpen })
  return {
    // `set` merges only the top level, so the map is copied here; otherwise the other windows'
    // entries would be lost.
    setIsBlur: (window: Windows, isBlur: boolean) =>
      set(({ windowsFocus }) => ({ windowsFocus: { ...windowsFocus, [window]: isBlur } })),
    setRecordMicroModal: setterOf('recordMicroModal'),
    setRecordAppModal: setterOf('recordAppModal'),
    setRealtimeMicrophoneModal: setterOf('realtimeMicrophoneModal'),
    setRealtimeAppModal: setterOf('realtimeAppModal'),
    setGlobalModal: setterOf('globalRealtimeModal'),
    setDictationModal: setterOf('dictationModal'),
    setDictationHistoryModal: setterOf('dictationHistoryModal'),
    setUserInfoModal: setterOf('userInfoModal'),
    setExportCaptionModal: setterOf('exportCaptionModal'),
    setWhatsNewModal: setterOf('whatsNewModal'),
    // An omitted argument resets its field instead of keeping it: after `('About', 'updates')`, a
    // call with none gives General and no anchor.
    openSettingModal: (settingTabType: SettingTabType = SettingTabType.General, settingAnchor: string | null = null) =>
      set({ settingModal: true, settingTabType, settingAnchor }),
    // Opening this way leaves tab and anchor as they are. Closing drops the anchor, so that a
    // later opening does not jump to an old item, but keeps the tab.
    onOpenSettingModal: (isOpen: boolean) =>
      set(isOpen ? { settingModal: true } : { settingModal: false, settingAnchor: null }),
    setSettingTabType: (settingTabType: SettingTabType) => set({ settingTabType }),
    setSettingAnchor: (settingAnchor: string | null) => set({ settingAnchor }),
    // The source lasts only while the dialog is open: `(false, 'onboarding')` still stores
    // `'default'`.
    setPerformanceBenchmarkModal: (isOpen: boolean, entrySource: BenchmarkEntrySource = 'default') =>
      set({ performanceBenchmarkModal: isOpen, performanceBenchmarkEntrySource: isOpen ? entrySource : 'default' }),
  }
}

export const useWindowsStore = create<WindowsData & { actions: ReturnType<typeof windowsActions> }>()((set) => ({
  ...closedModals,
  windowsFocus: {
    [Windows.MainWindow]: false,
    [Windows.CaptionWindow]: false,
    [Windows.DictationWindow]: false,
    [Windows.GlobalRealtimeWindow]: false,
  },
  settingTabType: SettingTabType.General,
  settingAnchor: null,
  performanceBenchmarkEntrySource: 'default',
  actions: windowsActions(set),
}))

/**
 * The result is a new object each time, but its one boolean is compared, so focus changes in other
 * windows cause no render.
 */
export const useWindowDataSelector = () =>
  useWindowsStore(useShallow(({ windowsFocus }) => ({ mainWindowBlur: windowsFocus[Windows.MainWindow] })))
/**
 * Includes `windowsFocus`, which `setIsBlur` replaces on every call, so users of this hook render
 * again on each focus report, even one that repeats the old value.
 */
export const useModalDataSelector = () => useWindowsStore(useShallow(({ actions, ...data }) => data))
export const useWindowActionsSelector = () => useWindowsStore((store) => store.actions)
