import type { Caption } from './caption'
import { clockOf, pad, toTicks } from './clock'

const MICRODVD_FRAMES_PER_SECOND = 25

/** Blank lines are left out: in most formats one would end the cue and turn the rest into rubbish. */
function linesOf(text: string, lineBreak: string): string {
  return text
    .split(/\r\n?|\n/)
    .filter((line) => line.trim())
    .join(lineBreak)
}

function escapeMarkup(text: string): string {
  return text.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;')
}

function millisecondTime(ms: number, hourDigits: number, decimalMark: string): string {
  const { hours, minutes, seconds, fraction } = clockOf(ms, 1000)
  return `${pad(hours, hourDigits)}:${pad(minutes)}:${pad(seconds)}${decimalMark}${pad(fraction, 3)}`
}

export function exportSrt(captions: readonly Caption[]): string {
  const time = (ms: number) => millisecondTime(ms, 2, ',')
  return captions
    .map(({ start, end, text }, index) => `${index + 1}\n${time(start)} --> ${time(end)}\n${linesOf(text, '\n')}\n\n`)
    .join('')
}

export function exportVtt(captions: readonly Caption[]): string {
  const time = (ms: number) => millisecondTime(ms, 2, '.')
  const cues = captions.map(
    ({ start, end, text }, index) =>
      `${index + 1}\n${time(start)} --> ${time(end)}\n${linesOf(escapeMarkup(text), '\n')}\n\n`,
  )
  return `WEBVTT\n\n${cues.join('')}`
}

export function exportSbv(captions: readonly Caption[]): string {
  const time = (ms: number) => millisecondTime(ms, 1, '.')
  return captions.map(({ start, end, text }) => `${time(start)},${time(end)}\n${linesOf(text, '\n')}\n\n`).join('')
}

/** MicroDVD. By custom a first cue at frame 1 states the frame rate; without it, players guess 23.976. */
export function exportSub(captions: readonly Caption[]): string {
  const frame = (ms: number) => toTicks(ms, MICRODVD_FRAMES_PER_SECOND)
  const cues = captions.map(({ start, end, text }) => `{${frame(start)}}{${frame(end)}}${linesOf(text, '|')}\n`)
  return `{1}{1}${MICRODVD_FRAMES_PER_SECOND.toFixed(3)}\n${cues.join('')}`
}

/** LRC knows no ends and no line breaks: a second line repeats the time, as bilingual lyrics do. */
export function exportLrc(captions: readonly Caption[]): string {
  return captions
    .map(({ start, text }) => {
      const { hours, minutes, seconds, fraction } = clockOf(start, 100)
      const stamp = `[${pad(hours * 60 + minutes)}:${pad(seconds)}.${pad(fraction)}]`
      return `${stamp}${linesOf(text, `\n${stamp}`)}\n`
    })
    .join('')
}

/** SAMI knows no ends: a caption stays until the next one, so a blank one follows wherever there is a pause. */
export function exportSmi(captions: readonly Caption[]): string {
  const sync = (ms: number, text: string) => `<SYNC Start=${toTicks(ms, 1000)}><P Class=CC>${text || '&nbsp;'}\n`
  const cues = captions.map(({ start, end, text }, index) => {
    const isFollowedAtOnce = (captions[index + 1]?.start ?? Number.POSITIVE_INFINITY) <= end
    return sync(start, linesOf(escapeSami(text), '<BR>')) + (isFollowedAtOnce ? '' : sync(end, ''))
  })
  return `<SAMI>
<HEAD>
<TITLE>Transcription</TITLE>
<STYLE TYPE="text/css">
<!--
P { font-family: Arial; color: white; background-color: black; text-align: center; }
.CC { Name: Captions; SAMIType: CC; }
-->
</STYLE>
</HEAD>
<BODY>
${cues.join('')}</BODY>
</SAMI>
`
}

/** Many SAMI players show entities as they stand, so only what could be taken for markup is escaped. */
function escapeSami(text: string): string {
  return text.replace(/&(?=#?\w+;)/g, '&amp;').replaceAll('<', '&lt;')
}

export function exportAss(captions: readonly Caption[]): string {
  return `[Script Info]
ScriptType: v4.00+
PlayResX: 384
PlayResY: 288

[V4+ Styles]
Format: Name, Fontname, Fontsize, PrimaryColour, SecondaryColour, OutlineColour, BackColour, Bold, Italic, Underline, StrikeOut, ScaleX, ScaleY, Spacing, Angle, BorderStyle, Outline, Shadow, Alignment, MarginL, MarginR, MarginV, Encoding
Style: Default,Arial,16,&H00FFFFFF,&H00FFFFFF,&H00000000,&H00000000,0,0,0,0,100,100,0,0,1,1,0,2,10,10,10,1

${subStationEvents(captions, 'Layer', '0')}`
}

export function exportSsa(captions: readonly Caption[]): string {
  return `[Script Info]
ScriptType: v4.00
PlayResX: 384
PlayResY: 288

[V4 Styles]
Format: Name, Fontname, Fontsize, PrimaryColour, SecondaryColour, TertiaryColour, BackColour, Bold, Italic, BorderStyle, Outline, Shadow, Alignment, MarginL, MarginR, MarginV, AlphaLevel, Encoding
Style: Default,Arial,16,16777215,16777215,0,0,0,0,1,1,0,2,10,10,10,0,1

${subStationEvents(captions, 'Marked', 'Marked=0')}`
}

/** Nobody sees it. */
const WORD_JOINER = '\u2060'

function subStationEvents(captions: readonly Caption[], firstField: string, firstValue: string): string {
  const time = (ms: number) => {
    const { hours, minutes, seconds, fraction } = clockOf(ms, 100)
    return `${hours}:${pad(minutes)}:${pad(seconds)}.${pad(fraction)}`
  }
  const events = captions.map(({ start, end, text }) => {
    // Players take what stands in braces for style codes and hide it, and a backslash with its letter for a break.
    const plain = text.replaceAll('\\', `\\${WORD_JOINER}`).replace(/[{}]/g, '\\$&')
    const shown = linesOf(plain, '\\N')
    return `Dialogue: ${firstValue},${time(start)},${time(end)},Default,,0,0,0,,${shown}\n`
  })
  return `[Events]\nFormat: ${firstField}, Start, End, Style, Name, MarginL, MarginR, MarginV, Effect, Text\n${events.join('')}`
}
