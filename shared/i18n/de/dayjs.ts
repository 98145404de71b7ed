/*
 * Gives dayjs the German phrases for its relative times.
 */
import type { Translated } from '../locale-module'

/**
 * Day.js puts the number in %d, then the phrase in %s. Both "in" and "vor" take the dative, hence
 * "Tagen", "Monaten" and "Jahren": three days ago becomes "3 Tagen", then "vor 3 Tagen".
 */
export const dayjs: Translated<'dayjs'> = {
  relativeTime: {
    future: 'in %s',
    past: 'vor %s',
    s: 'gerade eben',
    m: 'einer Minute',
    mm: '%d Minuten',
    h: 'einer Stunde',
    hh: '%d Stunden',
    d: 'einem Tag',
    dd: '%d Tagen',
    M: 'einem Monat',
    MM: '%d Monaten',
    y: 'einem Jahr',
    yy: '%d Jahren',
  },
}
