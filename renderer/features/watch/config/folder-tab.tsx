/*
 * Draws the dialog's folder settings as controlled fields: the values come in through props, and
 * an edit goes out as a function that turns the last values into the next. The owner applies that
 * function, and the new values come back with the next render. Plain fields are spread into a
 * copy, while the two paths go through withFolderPath and withExportPath, because what they store
 * depends on other fields as well.
 */
import { QmSwitch } from '@renderer/components/choice/switch'
import { QmFile } from '@renderer/components/input/qm-file'
import { QmInput } from '@renderer/components/input/qm-input'
import { Collapsible, CollapsibleContent, CollapsibleTrigger } from '@renderer/components/layout/collapsible'
import { SettingSection } from '@renderer/components/layout/setting-section'
import { QmSelect } from '@renderer/components/picker/qm-select'
import { useI18n } from '@renderer/components/text/use-i18n'
import { type CaptionFormat, CaptionOptions } from '@shared/export/formats'
import { I18nKey } from '@shared/i18n/keys'
import { ChevronDown, TriangleAlert } from 'lucide-react'
import { deriveWatchNameFromFolderPath, type FolderValues, withExportPath, withFolderPath } from './folder-values'

const { watch } = I18nKey
/**
 * Each format serves as its own label. The list depends on no props, so it is built once for the
 * module.
 */
const FORMATS = CaptionOptions.map((format) => ({ value: format, label: format }))

interface FolderTabProps {
  values: FolderValues
  /**
   * True for a folder that is already stored: its path is then read-only, and its section starts
   * out open.
   */
  isEditing: boolean
  /**
   * Takes a function, not finished values, so that an edit made before the next render builds on
   * the one before it and does not overwrite it.
   */
  onChange: (change: (values: FolderValues) => FolderValues) => void
}

/**
 * The boolean fields that switchFor may write. Each must also be a key of I18nKey.watch, since the
 * label is looked up by the same name.
 */
type Switches = 'recursive' | 'recursiveIncludeHidden' | 'autoExport' | 'systemNotification' | 'deleteSourceFile'

/**
 * The name's placeholder previews what saving falls back on when the name is left blank:
 * "/in/Calls" shows "Calls". With no folder chosen the derived name is empty, and the general
 * label takes its place.
 */
function FolderSection({ values, isEditing, onChange }: FolderTabProps) {
  const t = useI18n()
  const { folderPath, name } = values
  return (
    <Collapsible defaultOpen={isEditing}>
      <CollapsibleTrigger className="qm-motion-highlight group -mx-2 flex w-[calc(100%+1rem)] items-center gap-2 rounded-md px-2 py-1 text-left hover:bg-accent">
        <span className="min-w-0 flex-1">
          <span className="block font-semibold text-sm">{t(watch.folderConfig)}</span>
          <span className="block text-muted-foreground text-xs">{t(watch.folderConfigDesc)}</span>
        </span>
        <ChevronDown
          size={16}
          className="qm-motion-highlight shrink-0 text-muted-foreground group-data-panel-open:rotate-180"
        />
      </CollapsibleTrigger>
      <CollapsibleContent>
        <div className="mt-3 flex flex-col gap-3 rounded-lg bg-accent/30 px-4 py-3">
          {isEditing ? (
            <QmInput
              disabled
              isMultiline
              label={watch.folderPath}
              desc={watch.folderPathReadonlyDesc}
              value={folderPath}
            />
          ) : (
            <QmFile
              directory
              isMultiline
              label={watch.folderPath}
              value={folderPath}
              onChange={(path) => onChange((last) => withFolderPath(last, path))}
            />
          )}
          <QmInput
            isMultiline
            label={watch.watchNameOptional}
            desc={watch.watchNameDesc}
            placeholder={deriveWatchNameFromFolderPath(folderPath) || watch.watchName}
            value={name}
            onChange={(typed) => onChange((last) => ({ ...last, name: typed }))}
          />
        </div>
      </CollapsibleContent>
    </Collapsible>
  )
}

/** The folder, and what is to happen with its files. */
export function FolderTab(props: FolderTabProps) {
  const { values, onChange } = props
  const t = useI18n()
  // TypeScript does not check the value under a computed key of a union type, so it is the
  // Switches type that keeps this from putting a boolean into a text field.
  const switchFor = (field: Switches, desc?: string) => (
    <QmSwitch
      label={watch[field]}
      desc={desc}
      value={values[field]}
      dataTestId={`watch-config-switch-${field}`}
      onChange={(isOn) => onChange((last) => ({ ...last, [field]: isOn }))}
    />
  )
  // Turning autoExport off hides the format and the path but does not clear them, so they reappear
  // when it is turned on again. The path field shows folderPath while exportPath is empty: with
  // "/in/Calls" watched, choosing "/out" stores "/out", and choosing "/in/Calls" stores an empty
  // path again.
  return (
    <div className="space-y-6">
      <FolderSection {...props} />
      <SettingSection title={watch.scopeSettings} description={watch.scopeSettingsDesc}>
        {switchFor('recursive')}
        {switchFor('recursiveIncludeHidden')}
      </SettingSection>
      <SettingSection title={watch.outputSettings} description={watch.outputSettingsDesc}>
        {switchFor('autoExport')}
        {values.autoExport && (
          <div className="ml-1 flex flex-col gap-3 border-l-2 pl-4">
            <QmSelect
              label={watch.exportFormat}
              data={FORMATS}
              value={values.exportFormat}
              onChange={(format) => onChange((last) => ({ ...last, exportFormat: format as CaptionFormat }))}
            />
            <QmFile
              directory
              isMultiline
              label={watch.exportPath}
              value={values.exportPath || values.folderPath}
              onChange={(path) => onChange((last) => withExportPath(last, path))}
            />
          </div>
        )}
        {switchFor('systemNotification', watch.systemNotificationDesc)}
      </SettingSection>
      <SettingSection
        title={
          <span className="flex items-center gap-1.5">
            <TriangleAlert size={14} className="text-destructive" />
            {t(watch.dangerSettings)}
          </span>
        }
        description={watch.dangerSettingsDesc}
        contentClassName="bg-destructive/5"
      >
        {switchFor('deleteSourceFile', watch.deleteSourceWarning)}
      </SettingSection>
    </div>
  )
}
