import type { Segment } from '@shared/types/segment'

/** What every writer takes. Times are milliseconds; a translation is the text's second line. */
export interface Caption {
  start: number
  end: number
  text: string
}

const MS_PER_SEGMENT_UNIT = 10

/** One caption for each segment, empty ones too. `translation` is aligned with the segments by index. */
export function convertSegmentToCaption(
  segments?: readonly Segment[] | null,
  translation?: readonly (string | null | undefined)[] | null,
): Caption[] {
  return (segments ?? []).map((segment, index) => {
    const source = segment.text.trim()
    const translated = translation?.[index]
    return {
      start: segment.start * MS_PER_SEGMENT_UNIT,
      end: segment.stop * MS_PER_SEGMENT_UNIT,
      text: translated ? `${source}\n${translated}` : source,
    }
  })
}
