// A file or folder may be away with its card for a while, and another card then has one of the same name in its place.

const HALF_HOUR_MS = 30 * 60_000
const DAY_MS = 48 * HALF_HOUR_MS
/** Many recorders set no date of birth. Cards then say their first day, in whatever time zone, and other disks say 0. */
const FIRST_BIRTH = Date.UTC(1980, 0, 3)

/** Without a time of birth, an inode tells nothing either: each card begins with the same ones. */
export const isBirth = (ms: number) => ms >= FIRST_BIRTH

/** Cards keep local time, so all their dates move with the time zone and the season, but never by a day. */
export const isSameTime = (one: number, other: number) =>
  Math.abs(one - other) < DAY_MS && Math.round(one - other) % HALF_HOUR_MS === 0
