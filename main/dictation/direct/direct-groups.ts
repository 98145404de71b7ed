import { supportsStreamBridge } from '@main/engines/ml-engine/stream/stream-options'
import type { Sender } from '@platform'
import { RunningStatus } from '@shared/types/enums'
import type { SaveInfo } from '@shared/types/recording'
import { joinSpoken } from '../engine/join-spoken'
import { DirectDictation } from './direct-dictation'

class DirectSherpa extends DirectDictation {
  protected override readonly mostChunkBytes = 1024 * 1024

  /** Models lie in the model folder, whatever the page says. */
  start(
    _modelLocation: string,
    model: string,
    saveInfo: SaveInfo,
    options: { realtime?: Record<string, number | string>; batchMode?: boolean; voiceEnhance?: boolean } | undefined,
    sender: Sender,
  ): Promise<void> {
    if (!supportsStreamBridge(model)) {
      const rule = 'Only models supported by ml-engine stream bridge are allowed.'
      throw new Error(`Unsupported model type: ${model}. ${rule}`)
    }
    const engineParams = { ...options, advances: { voiceEnhance: options?.voiceEnhance } }
    return this.begin({ engineType: 'sherpa', modelLocation: model, engineParams }, saveInfo, sender)
  }

  stop(): Promise<{ text: string; runLog: string }> {
    return this.end()
  }
}

class DirectWhisper extends DirectDictation {
  protected override readonly busy = [RunningStatus.Running, RunningStatus.Paused]

  /** The command line follows from the parameters: one that a page wrote could name any file. */
  start(
    _args: string[],
    params: { model: string; batchMode?: boolean; [name: string]: unknown },
    saveInfo: SaveInfo,
    realtime: Record<string, number> | undefined,
    sender: Sender,
  ): Promise<void> {
    const engineParams = { ...params, realtime }
    return this.begin({ engineType: 'whisper', modelLocation: params.model, engineParams }, saveInfo, sender)
  }

  /** Also answers what a pause heard but did not tell, and once more what the last stop did. */
  async stop(): Promise<string> {
    await this.end()
    return this.lines.reduce(joinSpoken, '')
  }
}

export const directSherpa = new DirectSherpa()
export const directWhisper = new DirectWhisper()
