/*
 * Decides which spaces a list shows and in what order, and which names and descriptions a form
 * accepts. Listing filters first, sorts the default space apart from the others and then joins the
 * two. The functions are pure and leave the arrays they are given unchanged.
 */
import type { SpaceSortBy } from '@renderer/store/space.store'
import { I18nKey } from '@shared/i18n/keys'
import type { Space } from '@shared/types/records'
import { searchable } from '@shared/utils/searchable'

export const MAX_NAME_LENGTH = 20
export const MAX_DESCRIPTION_LENGTH = 50

/**
 * Numbers compare by value, so "Talk 2" comes before "TALK 10". Case is ignored, which makes "TALK
 * 10" and "talk 10" equal and leaves their order to the id.
 */
const collator = new Intl.Collator(undefined, { numeric: true, sensitivity: 'base' })

const compareByName = (a: Space, b: Space) => collator.compare(a.name, b.name)
const compareById = (a: Space, b: Space) => a.id - b.id
const compareStable = (a: Space, b: Space) => compareByName(a, b) || compareById(a, b)
/**
 * A missing or unreadable date becomes 0 and so sorts as the oldest.
 */
const getTimeValue = (text?: string) => Date.parse(text ?? '') || 0

export function filterSpacesByQuery(spaces: Space[], query: string): Space[] {
  if (!query.trim()) return spaces
  const wanted = searchable(query)
  return spaces.filter(({ name, description }) =>
    [name, description ?? ''].some((text) => searchable(text).includes(wanted)),
  )
}

export function sortSpaces(spaces: Space[], sortBy: SpaceSortBy): Space[] {
  if (sortBy === 'name') return spaces.toSorted(compareStable)
  // Newest first. Equal dates give 0, which is falsy, so name and id decide.
  return spaces.toSorted((a, b) => getTimeValue(b[sortBy]) - getTimeValue(a[sortBy]) || compareStable(a, b))
}

/** The default space heads every order. */
export function getVisibleSpaces(spaces: Space[], query: string, sortBy: SpaceSortBy): Space[] {
  const found = filterSpacesByQuery(spaces, query)
  const defaults = found.filter(({ isDefault }) => isDefault)
  const others = found.filter(({ isDefault }) => !isDefault)
  return [...sortSpaces(defaults, 'name'), ...sortSpaces(others, sortBy)]
}

/** Both answer the key of what is wrong, if anything is. */
export function validateSpaceName(typed: string, spaces: Space[], editedId?: number): string | undefined {
  const name = typed.trim()
  if (!name) return I18nKey.space.spaceNameRequired
  if (name.length > MAX_NAME_LENGTH) return I18nKey.space.spaceNameTooLong
  // Without `editedId` no space is exempt.
  const isTaken = spaces.some((space) => space.id !== editedId && space.name.toLowerCase() === name.toLowerCase())
  return isTaken ? I18nKey.space.spaceNameExists : undefined
}

export function validateSpaceDescription(typed: string): string | undefined {
  return typed.trim().length > MAX_DESCRIPTION_LENGTH ? I18nKey.space.spaceDescriptionTooLong : undefined
}
