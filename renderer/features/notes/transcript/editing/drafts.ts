import { displayedSegments, type RunHistory } from '@shared/types/records'
import { joinTexts } from '@shared/utils/join-texts'

export type FieldKind = 'text' | 'translation'

/** What one field shows that the page's copy of the run does not hold yet. */
export interface Draft {
  kind: FieldKind
  index: number
  text: string
  isStored?: boolean
}

export const findDraft = (drafts: Draft[], kind: FieldKind, index: number) =>
  drafts.find((draft) => draft.kind === kind && draft.index === index)

export function draftsAfterRemoval(drafts: Draft[], removed: number): Draft[] {
  return drafts
    .filter(({ index }) => index !== removed)
    .map((draft) => (draft.index > removed ? { ...draft, index: draft.index - 1 } : draft))
}

/** For what was typed while the merge was on its way. `before` is the run with both rows still apart. */
export function draftsAfterMerge(drafts: Draft[], first: number, before: RunHistory): Draft[] {
  const isMerged = ({ index }: Draft) => index === first || index === first + 1
  const textAt = (kind: FieldKind, index: number) =>
    findDraft(drafts, kind, index)?.text ??
    (kind === 'text' ? displayedSegments(before)[index]?.text : before.translation?.[index]) ??
    ''
  const joined = [...new Set(drafts.filter(isMerged).map(({ kind }) => kind))].map((kind) => ({
    kind,
    index: first,
    text: joinTexts(textAt(kind, first), textAt(kind, first + 1)),
  }))
  const others = drafts.filter((draft) => !isMerged(draft))
  return [...draftsAfterRemoval(others, first + 1), ...joined]
}
