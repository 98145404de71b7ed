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

/** Every format, in the order in which they are offered. */
export const CaptionOptions: readonly CaptionFormat[] = [
  CaptionFormat.Markdown,
  CaptionFormat.Text,
  CaptionFormat.Srt,
  CaptionFormat.Vtt,
  CaptionFormat.Sub,
  CaptionFormat.Ass,
  CaptionFormat.Ssa,
  CaptionFormat.Lrc,
  CaptionFormat.Sbv,
  CaptionFormat.Smi,
  CaptionFormat.JSON,
]

export const CaptionFormatExtensionMap: Record<CaptionFormat, string> = {
  Srt: 'srt',
  Vtt: 'vtt',
  Sub: 'sub',
  Ass: 'ass',
  Ssa: 'ssa',
  Lrc: 'lrc',
  Sbv: 'sbv',
  Smi: 'smi',
  Markdown: 'md',
  Text: 'txt',
  JSON: 'json',
}

export function getCaptionFileExtension(format: CaptionFormat): string {
  return CaptionFormatExtensionMap[format]
}
