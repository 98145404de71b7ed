/*
 * Writes SQL statements to the debug log in a readable layout. The switch is asked at each call,
 * so it takes effect without a restart, and no text is formatted while it is off. The message has
 * the statement broken into lines, while `extra` keeps it as it came.
 */
import type { OBS_LOGGER } from '@main/core/logger'
import { type RuntimeDebugStateManager, runtimeDebugState } from '@main/core/runtime-debug-state'
import { summarizeValueForLog } from '@shared/log/summary'

const SQL_BREAK_PATTERNS = [
  'FROM',
  'WHERE',
  'GROUP BY',
  'ORDER BY',
  'HAVING',
  'LIMIT',
  'OFFSET',
  'VALUES',
  'SET',
  '(?:(?:INNER|LEFT|RIGHT|FULL) )?JOIN',
  'ON',
]
/**
 * An underscore counts as part of a word, so a column such as is_on is not split at ON. LEFT JOIN
 * breaks before LEFT, as the side belongs to the match.
 */
const CLAUSE_START = new RegExp(`\\b(?:${SQL_BREAK_PATTERNS.join('|')})\\b`, 'gi')
const LONGEST_PARAMETER = 120

interface SqlLoggerOptions {
  logger: Pick<typeof OBS_LOGGER, 'debug'>
  runtimeDebugState?: RuntimeDebugStateManager
}

/** Logs every statement while the developer switch is on. Values appear by their shape only. */
export class SqlLogger {
  constructor(private readonly options: SqlLoggerOptions) {}

  logQuery(query: string, params: unknown[]): void {
    if (!(this.options.runtimeDebugState ?? runtimeDebugState).isSqlLogsEnabled()) return
    this.options.logger.debug({
      event: 'sql-query',
      message: `[SQL]\n  ${formatSqlQuery(query)}\n  [PARAMS] ${formatSqlParams(params)}`,
      context: { paramCount: params.length },
      extra: { query, paramsSummary: params.map((value) => summarizeValueForLog(value)) },
    })
  }
}

function formatSqlQuery(query: string): string {
  return query.replace(/\s+/g, ' ').replace(CLAUSE_START, '\n  $&').trim()
}

function formatSqlParams(params: unknown[]): string {
  // Numbering starts at $1 for the first parameter; an empty list joins to an empty text and shows
  // as [].
  return params.map((value, index) => `$${index + 1}=${formatSqlParam(value)}`).join(', ') || '[]'
}

function formatSqlParam(value: unknown): string {
  return truncateText(summarizeValueForLog(value), LONGEST_PARAMETER)
}

function truncateText(text: string, longest: number): string {
  // A text of 130 characters keeps its first 120 and ends in ...(+10).
  return text.length <= longest ? text : `${text.slice(0, longest)}...(+${text.length - longest})`
}
