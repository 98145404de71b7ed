/*
 * Draws the settings dialog: a vertical list of tabs beside the panel of the active one. Whether
 * it is open and which tab is chosen live in the windows store, so the code that opens it can also
 * pick the tab. A choice in the list goes through changeTab, which stores it and may have model
 * lists read again; the matching menu entry then goes to SettingPanel, which loads the component.
 */
import { Dialog, DialogContent, DialogDescription, DialogTitle } from '@renderer/components/dialog/dialog'
import { Tabs, TabsContent, TabsList, TabsTrigger } from '@renderer/components/layout/tabs'
import { ScrollArea } from '@renderer/components/scroll/scroll-area'
import { useI18n } from '@renderer/components/text/use-i18n'
import { useConfigStore } from '@renderer/store/config.store'
import { useTranslationStore } from '@renderer/store/translation.store'
import { useModalDataSelector, useWindowActionsSelector } from '@renderer/store/windows.store'
import { runWhenIdle } from '@renderer/utils/idle'
import { I18nKey } from '@shared/i18n/keys'
import { SettingTabType } from '@shared/types/enums'
import { SettingMenus } from './setting-menus'
import { SettingPanel } from './setting-panel'

/**
 * The value is put in lower case, so one spelled `About` gives `settings-tab-about`.
 */
const buildSettingTabTestId = (tab: SettingTabType) => `settings-tab-${tab.toLowerCase()}`
const buildSettingPanelHeadingTestId = (tab: SettingTabType) => `settings-panel-heading-${tab.toLowerCase()}`

/** Finds the models that were copied into the folder by hand. When that fails, the lists stay as they are. */
function rereadModels(): void {
  // Taken with getState() because this runs later from an idle callback, where hooks cannot be
  // called.
  const { reloadDownloadedModels } = useConfigStore.getState().actions
  reloadDownloadedModels().catch(() => {})
}

/**
 * Does the same for the translation models, which have a store of their own.
 */
function rereadTranslationModels(): void {
  const { reloadDownloadedModels } = useTranslationStore.getState().actions
  reloadDownloadedModels().catch(() => {})
}

export function SettingPage() {
  const t = useI18n()
  const { settingModal, settingTabType } = useModalDataSelector()
  const { onOpenSettingModal, setSettingTabType } = useWindowActionsSelector()
  // Undefined when the stored tab has no entry in the table; then no tab is selected and no panel
  // is drawn.
  const active = SettingMenus.find(({ value }) => value === settingTabType)
  const title = t(I18nKey.app.settingNav)

  // Runs for a choice in the list, not when the dialog opens on a tab, so opening straight on
  // Transcription starts no reading here.
  function changeTab(tab: SettingTabType) {
    setSettingTabType(tab)
    // The tab is stored first and the reading waits for an idle moment, so the switch does not
    // wait for the disk.
    if (tab === SettingTabType.Transcription) runWhenIdle(rereadModels)
    if (tab === SettingTabType.Translation) runWhenIdle(rereadTranslationModels)
  }

  // A click outside does not close the dialog, but Escape does. The key on the content mounts a
  // new subtree for another tab, so scroll position and retry count do not carry over.
  return (
    <Dialog open={settingModal} disablePointerDismissal onOpenChange={(isOpen) => onOpenSettingModal(isOpen)}>
      <DialogContent
        closeIconClassName="top-3.5"
        className="h-[min(80vh+3.5rem,856px)] w-[calc(100vw-2rem)] max-w-4xl overflow-hidden p-0"
      >
        <DialogDescription className="sr-only">{title}</DialogDescription>
        <Tabs orientation="vertical" value={settingTabType} onValueChange={changeTab} className="flex min-h-0 flex-1">
          <div className="flex w-50 shrink-0 flex-col border-r bg-sidebar">
            <DialogTitle className="flex h-14 shrink-0 items-center px-5.5">{title}</DialogTitle>
            <TabsList aria-label={title} className="min-h-0 overflow-y-auto pr-0.5 pb-3 pl-3 [scrollbar-gutter:stable]">
              {SettingMenus.map(({ value, label, icon: Icon }) => (
                <TabsTrigger key={value} value={value} className="h-9" data-testid={buildSettingTabTestId(value)}>
                  <Icon size={18} className="shrink-0" />
                  <span className="truncate">{t(label)}</span>
                </TabsTrigger>
              ))}
            </TabsList>
          </div>
          {active && (
            <TabsContent key={active.value} value={active.value} tabIndex={-1} className="flex flex-1 flex-col">
              <h2
                data-testid={buildSettingPanelHeadingTestId(active.value)}
                className="flex h-14 shrink-0 items-center px-6 font-semibold text-lg"
              >
                {t(active.label)}
              </h2>
              <ScrollArea type="hover" className="flex-1">
                <div className="px-6 pt-1 pb-14">
                  <SettingPanel menu={active} />
                </div>
              </ScrollArea>
            </TabsContent>
          )}
        </Tabs>
      </DialogContent>
    </Dialog>
  )
}
