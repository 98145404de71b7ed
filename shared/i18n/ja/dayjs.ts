/*
 * Japanese patterns for relative times in the shape of a Day.js locale's relativeTime table.
 */
import type { Translated } from '../locale-module'

/**
 * Day.js first fills the unit pattern, then puts the result into future or past: five minutes ago
 * takes mm, giving 5分, and past turns that into 5分前. Keys are case-sensitive, with m and mm for
 * minutes but M and MM for months. Single-letter keys hold fixed text, and the doubled ones need
 * %d for the number.
 */
export const dayjs: Translated<'dayjs'> = {
  relativeTime: {
    future: '%s後',
    past: '%s前',
    s: 'たった今',
    m: '1分',
    mm: '%d分',
    h: '1時間',
    hh: '%d時間',
    d: '1日',
    dd: '%d日',
    M: '1か月',
    MM: '%dか月',
    y: '1年',
    yy: '%d年',
  },
}
