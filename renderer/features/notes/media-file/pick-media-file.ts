import { i18nT } from '@renderer/components/text/use-i18n'
import { ipcAction } from '@renderer/ipc/action'
import { I18nKey } from '@shared/i18n/keys'

/** Asks for one file. The list is empty when the user chose none. */
export async function pickMediaFile(extensions: string[]): Promise<string[]> {
  const filters = [{ name: i18nT(I18nKey.transcription.batchTranscribe.mediaFilter), extensions }]
  return (await ipcAction.file.selectFiles({ multiple: false, filters })) ?? []
}
