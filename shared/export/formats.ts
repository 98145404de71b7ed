/** The values are stored, for instance as a watched folder's export format. */
export enum CaptionFormat {
  Srt = 'Srt',
  Vtt = 'Vtt',
  Sub = 'Sub',
  Ass = 'Ass',
  Ssa = 'Ssa',
  Lrc = 'Lrc',
  Sbv = 'Sbv',
  Smi = 'Smi',
  Markdown = 'Markdown',
  Text = 'Text',
  JSON = 'JSON',
}

/** In the order in which the formats are offered. Pages may write files of these kinds, and have them opened. */
export const CaptionFormatExtensionMap: Record<CaptionFormat, string> = {
  Markdown: 'md',
  Text: 'txt',
  Srt: 'srt',
  Vtt: 'vtt',
  Sub: 'sub',
  Ass: 'ass',
  Ssa: 'ssa',
  Lrc: 'lrc',
  Sbv: 'sbv',
  Smi: 'smi',
  JSON: 'json',
}

export const CaptionOptions = Object.keys(CaptionFormatExtensionMap) as CaptionFormat[]

export function getCaptionFileExtension(format: CaptionFormat): string {
  return CaptionFormatExtensionMap[format]
}
