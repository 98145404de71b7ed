/*
 * Gathers the developer tools in one dialog with vertical tabs. The tabs array drives both the
 * list of triggers and the panels, so an entry added to it shows up in both, tied together by its
 * id. The modal itself holds the chosen tab and the self-test state, while its caller decides
 * whether it is open.
 */
import { Dialog, DialogContent, DialogDescription, DialogHeader, DialogTitle } from '@renderer/components/dialog/dialog'
import { Tabs, TabsContent, TabsList, TabsTrigger } from '@renderer/components/layout/tabs'
import { useI18n } from '@renderer/components/text/use-i18n'
import { CONFIG } from '@renderer/config/config'
import { I18nKey } from '@shared/i18n/keys'
import { AudioLines, Bug, Clock, FlaskConical, RotateCcw, ShieldCheck } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { CaptureEngineDebugPanel } from './panels/capture-engine-debug-panel'
import { LocalRecordsResetPanel } from './panels/local-records-reset-panel'
import { PermissionDebugPanel } from './panels/permission-debug-panel'
import { RuntimeDebugPanel } from './panels/runtime-debug-panel'
import { TestRunner } from './tests/test-runner'
import { useSelfTests } from './tests/use-self-tests'

const texts = I18nKey.devTools

/** For those who work on the application: self-tests, permissions, switches and resets. */
export function DevToolsModal({ open, onOpenChange }: { open: boolean; onOpenChange: (isOpen: boolean) => void }) {
  const t = useI18n()
  // Held by the modal and passed down, so the state of the tests does not depend on the test panel
  // staying mounted while another tab is shown.
  const tests = useSelfTests()
  // Has to be the id of an entry below that exists on every platform, or no panel would be
  // selected at first.
  const [tab, setTab] = useState('tests')
  // Titles are i18n keys, translated only when drawn. The entry that depends on the platform is
  // spread from a list of none or one, which keeps the array free of empty slots the loops would
  // have to skip. Creating the panel elements here does not mount them; that happens only where
  // TabsContent renders its children.
  const tabs: { id: string; title: string; icon: typeof Bug; panel: ReactNode }[] = [
    { id: 'tests', title: texts.tabs.tests, icon: FlaskConical, panel: <TestRunner tests={tests} /> },
    { id: 'permissions', title: texts.tabs.permissions, icon: ShieldCheck, panel: <PermissionDebugPanel /> },
    { id: 'runtime', title: texts.tabs.runtime, icon: Clock, panel: <RuntimeDebugPanel /> },
    { id: 'reset', title: I18nKey.common.reset, icon: RotateCcw, panel: <LocalRecordsResetPanel /> },
    // Windows has no capture engine.
    ...(CONFIG.isWindows
      ? []
      : [
          {
            id: 'capture-engine',
            title: texts.tabs.captureEngine,
            icon: AudioLines,
            panel: <CaptureEngineDebugPanel />,
          },
        ]),
  ]
  // The tabs have a fixed share of the window's height, and the list and the panel scroll
  // separately within it, so the header and the hint stay in place. In the loop, icon is renamed
  // to Icon because JSX takes a lower-case tag for an HTML element.
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent data-testid="dev-tools" className="max-w-4xl gap-0 overflow-hidden p-0">
        <DialogHeader className="border-b px-6 py-4">
          <DialogTitle className="flex items-center gap-2">
            <Bug size={18} />
            {t(texts.title)}
          </DialogTitle>
          <DialogDescription className="sr-only">{t(texts.description)}</DialogDescription>
        </DialogHeader>
        <Tabs orientation="vertical" value={tab} onValueChange={setTab} className="flex h-[60vh] min-h-0">
          <TabsList className="w-48 shrink-0 overflow-y-auto border-r bg-sidebar p-3">
            {tabs.map(({ id, title, icon: Icon }) => (
              <TabsTrigger key={id} value={id}>
                <Icon size={16} className="shrink-0" />
                <span className="wrap-break-word min-w-0 whitespace-normal text-left leading-tight">{t(title)}</span>
              </TabsTrigger>
            ))}
          </TabsList>
          {tabs.map(({ id, panel }) => (
            <TabsContent key={id} value={id} className="flex-1 overflow-y-auto p-5">
              {panel}
            </TabsContent>
          ))}
        </Tabs>
        <p className="border-t px-6 py-3 text-muted-foreground text-xs">{t(texts.hint)}</p>
      </DialogContent>
    </Dialog>
  )
}
