/** "2026.12.12", in numbers. What is no number counts as 0. */
function toVersionParts(version: string): number[] {
  const parts = version.split('.').map((part) => part.trim())
  return parts.filter(Boolean).map((part) => Number.parseInt(part, 10) || 0)
}

/** Negative when the first is the older one. */
export function compareYtDlpVersions(one: string, other: string): number {
  const [ours, theirs] = [toVersionParts(one), toVersionParts(other)]
  const differences = Array.from({ length: Math.max(ours.length, theirs.length) }, (_, index) => {
    return (ours[index] ?? 0) - (theirs[index] ?? 0)
  })
  return Math.sign(differences.find(Boolean) ?? 0)
}

export function hasYtDlpUpdate(installed?: string, latest?: string): boolean {
  return Boolean(installed && latest) && compareYtDlpVersions(installed ?? '', latest ?? '') < 0
}
