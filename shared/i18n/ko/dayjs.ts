/*
 * Korean wording for relative times, in the form that the Day.js relativeTime locale uses.
 */
import type { Translated } from '../locale-module'

/**
 * The unit text is built first and then put in place of "%s": five minutes ago takes "mm" for
 * "5분", then "past" for "5분 전".
 */
export const dayjs: Translated<'dayjs'> = {
  relativeTime: {
    future: '%s 후',
    past: '%s 전',
    s: '방금',
    m: '1분',
    mm: '%d분',
    h: '1시간',
    hh: '%d시간',
    d: '하루',
    dd: '%d일',
    M: '한 달',
    MM: '%d개월',
    y: '1년',
    yy: '%d년',
  },
}
