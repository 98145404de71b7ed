/*
 * Lets the user pick a format, a folder and whether to include the translation, then hands these
 * choices to `exportTranscript`. Opening the dialog sets the choices anew through layout effects,
 * before anything is painted. The choices are those of the click, whereas the transcript is read
 * later through a ref, once delayed saves have been stored.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { QmModal } from '@renderer/components/dialog/qm-modal'
import { QmFile } from '@renderer/components/input/qm-file'
import { CaptionFormat } from '@shared/export/formats'
import { I18nKey } from '@shared/i18n/keys'
import { useLayoutEffect, useRef, useState } from 'react'
import { resolveInitialExportDirectory } from './export-paths'
import { type ExportSource, exportTranscript } from './export-transcript'
import { FooterSwitch } from './footer-switch'
import { FormatList } from './format-list'

export interface ExportTranscriptionModalProps extends ExportSource {
  opened: boolean
  onClose: () => void
  defaultDirectory?: string
  defaultIncludeTranslation?: boolean
  showIncludeTranslation?: boolean
}

const { caption } = I18nKey.transcription

export function ExportTranscriptionModal(props: ExportTranscriptionModalProps) {
  const { opened, onClose, defaultDirectory, defaultIncludeTranslation = false } = props
  // Both the caller's flag and at least one line are needed. The lines' texts are not looked at,
  // so a list of empty lines counts too.
  const offersTranslation = Boolean(props.showIncludeTranslation && props.translateSegments?.length)
  const [format, setFormat] = useState(CaptionFormat.Markdown)
  const [directory, setDirectory] = useState('')
  const [includeTranslation, setIncludeTranslation] = useState(false)
  // `exportTranscript` calls back for the source after an await. The `props` of the click's render
  // would still hold the rows from before the flush, so the ref is renewed after each commit.
  const latest = useRef(props)
  useLayoutEffect(() => {
    latest.current = props
  })

  useLayoutEffect(() => {
    // Closing resets nothing; the choices stay as they are until the next opening.
    if (!opened) return
    setFormat(CaptionFormat.Markdown)
    setDirectory(resolveInitialExportDirectory(defaultDirectory))
  }, [opened, defaultDirectory])
  // The first translated line may come while somebody is choosing.
  useLayoutEffect(() => {
    // This runs again when `offersTranslation` turns true, so the switch takes its default without
    // touching the format or folder. Later lines leave that flag true and the user's choice alone.
    if (opened) setIncludeTranslation(offersTranslation && defaultIncludeTranslation)
  }, [opened, defaultIncludeTranslation, offersTranslation])

  // A refusal, a failure or a declined replacement answers false, which keeps the dialog open with
  // its choices for another try.
  async function onExport() {
    if (await exportTranscript(() => latest.current, { format, directory, includeTranslation })) onClose()
  }

  return (
    <QmModal
      opened={opened}
      onClose={onClose}
      title={caption.exportTranscriptionTitle}
      desc={caption.exportTranscriptionDesc}
      bodyClassName="space-y-4"
      withFooter
      footer={
        <>
          {offersTranslation && (
            <FooterSwitch
              label={caption.includeTranslation}
              checked={includeTranslation}
              onChange={setIncludeTranslation}
            />
          )}
          <QmButton size="md" variant="outline" label={I18nKey.common.cancel} onClick={onClose} />
          <QmButton size="md" label={caption.exportBtn} onClick={onExport} />
        </>
      }
    >
      <QmFile directory isMultiline label={caption.exportDirectory} value={directory} onChange={setDirectory} />
      <FormatList value={format} onChange={setFormat} />
    </QmModal>
  )
}
