/*
 * Writes the results in the forms that the application reads. Each segment is printed as a row at
 * once and, if a JSON file is wanted, also kept as text until `writeJson` puts the file together.
 * So `writeJson` has to come after the last segment. The object remembers the last percentage and
 * the end of the last row, which keeps both from running backwards.
 */
import { millisecondsOf, type Span } from '../common/samples'
import { writeWhole } from '../common/write-whole'
import type { DecodedSegment } from '../whisper/library/decoder'
import type { Options } from './options'

const SEGMENTS_PER_WRITE = 100
/** The model's own note that it has heard nothing. */
const SILENCE = '[BLANK_AUDIO]'

const offsets = ({ start, end }: Span) => ({ from: millisecondsOf(start), to: millisecondsOf(end) })

/**
 * 3,723,004 ms become `01:02:03.004`. Hours are not wrapped, so they may grow beyond two digits.
 */
function clock(samples: number, decimalMark: string): string {
  const time = millisecondsOf(samples)
  const parts = [time / 3_600_000, (time / 60_000) % 60, (time / 1000) % 60]
  const whole = parts.map((part) => String(Math.floor(part)).padStart(2, '0')).join(':')
  return whole + decimalMark + String(time % 1000).padStart(3, '0')
}

export function printDiagnostic(line: string): void {
  process.stderr.write(`${line}\n`)
}

/** Everything that the application reads: segments on standard output, the rest on standard error, and the JSON file. */
export class Output {
  /** Kept as text, which takes a fraction of the memory. */
  private readonly jsonSegments: string[] = []
  /**
   * Below 0, so that a first report of 0% is printed too.
   */
  private percent = -1
  private lastEnd = 0

  constructor(private readonly options: Options) {}

  runtimeMeta(): void {
    const { voice, processors } = this.options
    // A merge gap of 0 counts as no merging.
    const concatenated = voice?.mergeGap ? 'vad-merge' : 'vad-exact-concat'
    const mode = !voice || voice.perSegment ? 'stable' : concatenated
    printDiagnostic(`quillmere_runtime_meta: segmentation_finalization_mode=${mode} effective_processors=${processors}`)
  }

  /**
   * Prints a percentage only when it has risen: after 0.128 has printed 12%, 0.125 prints nothing.
   */
  progress(fraction: number): void {
    const percent = Math.floor(fraction * 100)
    if (!this.options.printProgress || percent <= this.percent) return
    this.percent = percent
    printDiagnostic(`whisper_print_progress_callback: progress = ${String(percent).padStart(3)}%`)
  }

  /** In the library's words, of which the application believes the surest, and the last of these. */
  language(language: string): void {
    printDiagnostic(`whisper_full_with_state: auto-detected language: ${language} (p = 1.000000)`)
  }

  segment(segment: DecodedSegment): void {
    const text = segment.tokens
      .map((token) => token.text)
      .join('')
      .replace(/[\r\n]+/g, ' ')
    // Leaves before `lastEnd` is touched, so that a silent segment doesn't push back the rows
    // after it.
    if (['', SILENCE].includes(text.trim())) return
    // Rows never overlap. After a row that ended at 5 s, a segment from 4 to 7 s is shown from 5
    // to 7, and one from 3 to 4 s as an empty row at 5.
    const start = Math.max(segment.start, this.lastEnd)
    const end = Math.max(segment.end, start)
    this.lastEnd = end
    process.stdout.write(`[${clock(start, '.')} --> ${clock(end, '.')}]  ${text}\n`)
    if (!this.options.jsonPath) return
    // Tokens keep their own times, which may begin before the adjusted start of the row.
    const tokens = segment.tokens.map((token) => ({
      text: token.text,
      offsets: offsets(token),
      id: token.id,
      p: Number(token.probability.toFixed(4)),
    }))
    const timestamps = { from: clock(start, ','), to: clock(end, ',') }
    this.jsonSegments.push(JSON.stringify({ timestamps, offsets: offsets({ start, end }), text, tokens }))
  }

  /** `language` is absent when there was nothing to detect it from. */
  writeJson(model: { type: string; isMultilingual: boolean }, language: string | undefined): void {
    const { jsonPath, decode } = this.options
    if (!jsonPath) return
    // An undefined `language` is dropped by `JSON.stringify`, which leaves `result` as an empty
    // object.
    const head = JSON.stringify({
      model: { type: model.type, multilingual: model.isMultilingual },
      params: { model: this.options.model.path, language: decode.language, translate: decode.translate },
      result: { language },
    })
    writeWhole(jsonPath, this.jsonParts(head))
  }

  private *jsonParts(head: string): Generator<string> {
    // Cuts the closing brace off the head, so that the list becomes its last property. The final
    // part closes both.
    yield `${head.slice(0, -1)},"transcription":[\n`
    for (let first = 0; first < this.jsonSegments.length; first += SEGMENTS_PER_WRITE) {
      const batch = this.jsonSegments.slice(first, first + SEGMENTS_PER_WRITE).join(',\n')
      // The comma goes before each batch but the first. 250 segments make batches of 100, 100 and
      // 50 with two commas between them, and no segments make an empty list.
      yield first === 0 ? batch : `,\n${batch}`
    }
    yield '\n]}\n'
  }
}
