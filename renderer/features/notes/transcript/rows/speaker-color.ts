/** Dark enough for a small white label to be read on them. */
export const SPEAKER_COLORS = [
  'bg-blue-700',
  'bg-emerald-700',
  'bg-orange-700',
  'bg-purple-700',
  'bg-rose-700',
  'bg-cyan-700',
  'bg-amber-700',
  'bg-indigo-700',
] as const

export function getSpeakerColor(speakerId: string): string {
  return SPEAKER_COLORS[Number(speakerId.replace(/\D/g, '')) % SPEAKER_COLORS.length] ?? SPEAKER_COLORS[0]
}
