import { dialogIsFree } from '@renderer/components/dialog/question'
import { ipcAction } from '@renderer/ipc/action'
import { OBS_LOGGER } from '@renderer/services/log'
import { ensureFileExists } from '@renderer/utils/ensure-file-exists'
import { sayFileIsUnreadable } from '@renderer/utils/unreadable-file'
import { tryGetErrorMessage } from '@shared/log/errors'
import { AudioFileType } from '@shared/types/enums'
import type { MediaRow } from '@shared/types/records'
import type { TranscribeParams } from '@shared/types/whisper'
import { create } from 'zustand'
import { useShallow } from 'zustand/react/shallow'
import { useConfigStore } from './config.store'

export interface FileToTranscribe {
  filePath: string
  fileName: string
  /** Seconds. */
  duration: number
  type: AudioFileType
}

interface Subject {
  file: FileToTranscribe
  /** Null for a file that is not in the library yet. */
  media: { entity: MediaRow; initParams?: TranscribeParams } | null
}

interface StreamStore extends Subject {
  opened: boolean
  /** The number of the request that it has opened for. Each gets a form of its own. */
  opening: number
  actions: {
    openModalByFile(filePath: string, name?: string, type?: AudioFileType): Promise<void>
    openModalByMedia(media: MediaRow, initParams?: TranscribeParams | null): Promise<void>
    closeModal(): void
  }
}

/** Of what can be heard: none for a film without sound. */
async function durationOf(filePath: string): Promise<number> {
  const { duration, hasSound } = await ipcAction.ffmpeg.getMediaInfo(filePath)
  return hasSound ? duration : 0
}

/** The form picks its model once, so the list must be fresh by then. Without an answer the last list serves. */
const refreshModels = () =>
  useConfigStore
    .getState()
    .actions.reloadDownloadedModels()
    .catch((error) =>
      OBS_LOGGER.warn({
        event: 'params.modal.models',
        message: 'Models could not be listed',
        extra: { error: tryGetErrorMessage(error) },
      }),
    )

/** What the dialog for transcribing one file is about. */
export const useStreamStore = create<StreamStore>()((set) => {
  let requests = 0

  async function open(own: number, event: string, filePath: string, describe: () => Promise<Subject>): Promise<void> {
    try {
      const [subject] = await Promise.all([describe(), refreshModels()])
      const { duration } = subject.file
      if (!(Number.isFinite(duration) && duration > 0)) throw new Error(`The file has no length: ${duration}`)
      await dialogIsFree()
      // The answers may have come late. The form of a later request keeps what is typed there.
      set((now) => (now.opened && now.opening > own ? now : { ...subject, opened: true, opening: own }))
    } catch (error) {
      OBS_LOGGER.error({ event, message: 'The file could not be read', extra: { error: tryGetErrorMessage(error) } })
      sayFileIsUnreadable(filePath)
    }
  }

  return {
    opened: false,
    opening: 0,
    file: { filePath: '', fileName: '', duration: 0, type: AudioFileType.File },
    media: null,
    actions: {
      async openModalByFile(filePath, name, type = AudioFileType.File) {
        const own = ++requests
        if (!(await ensureFileExists(filePath))) return
        const event = 'params.modal.openByFile'
        OBS_LOGGER.debug({ event, message: 'Opening the parameters of a file', context: { filePath } })
        await open(own, event, filePath, async () => {
          const [fileName, duration] = await Promise.all([
            name || ipcAction.file.basename(filePath),
            durationOf(filePath),
          ])
          return { file: { filePath, fileName, duration, type }, media: null }
        })
      },

      async openModalByMedia(entity, initParams) {
        const { id, filePath, name, fileDuration, fileType } = entity
        const own = ++requests
        if (!(await ensureFileExists(filePath, id))) return
        const event = 'params.modal.openByMedia'
        OBS_LOGGER.debug({ event, message: 'Opening the parameters of a note', context: { mediaId: id } })
        await open(own, event, filePath, async () => ({
          file: { filePath, fileName: name, duration: fileDuration || (await durationOf(filePath)), type: fileType },
          media: { entity, initParams: initParams ?? undefined },
        }))
      },

      closeModal: () => set({ opened: false }),
    },
  }
})

export const useTranscribeParamsData = () => useStreamStore(useShallow(({ actions, ...data }) => data))
export const useTranscribeParamsActions = () => useStreamStore((store) => store.actions)
