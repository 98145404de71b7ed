import type { Caption } from './caption'
import { asJson, asText, buildCaptionMarkdown, type CaptionExportOptions } from './documents'
import type { CaptionFormat } from './formats'
import { exportAss, exportLrc, exportSbv, exportSmi, exportSrt, exportSsa, exportSub, exportVtt } from './subtitles'

export type CaptionWriter = (captions: readonly Caption[], options?: CaptionExportOptions) => string

/** Each writer gives the text of the whole file. Only Markdown reads the options. */
export const CaptionFormatMapping: Record<CaptionFormat, CaptionWriter> = {
  Srt: exportSrt,
  Vtt: exportVtt,
  Sub: exportSub,
  Ass: exportAss,
  Ssa: exportSsa,
  Lrc: exportLrc,
  Sbv: exportSbv,
  Smi: exportSmi,
  Markdown: buildCaptionMarkdown,
  Text: asText,
  JSON: asJson,
}
