/*
 * Russian relative times for Day.js, which fills in `%d` and `%s`.
 */
import type { Translated } from '../locale-module'

/**
 * Five minutes become "5 мин", then "через 5 мин" or "5 мин назад". Abbreviations avoid Russian
 * plural endings.
 */
export const dayjs: Translated<'dayjs'> = {
  relativeTime: {
    future: 'через %s',
    past: '%s назад',
    s: 'только что',
    m: 'минуту',
    mm: '%d мин',
    h: 'час',
    hh: '%d ч',
    d: 'день',
    dd: '%d дн.',
    M: 'месяц',
    MM: '%d мес.',
    y: 'год',
    yy: '%d г.',
  },
}
