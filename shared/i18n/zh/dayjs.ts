/*
 * Day.js fills %d first and then wraps the result: five minutes ago gives "5 分钟", then "5 分钟前".
 */
import type { Translated } from '../locale-module'

export const dayjs: Translated<'dayjs'> = {
  relativeTime: {
    future: '%s后',
    past: '%s前',
    s: '刚刚',
    m: '1 分钟',
    mm: '%d 分钟',
    h: '1 小时',
    hh: '%d 小时',
    d: '1 天',
    dd: '%d 天',
    M: '1 个月',
    MM: '%d 个月',
    y: '1 年',
    yy: '%d 年',
  },
}
