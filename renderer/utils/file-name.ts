import { withForwardSlashes } from '@shared/utils/windows-path'
import { formatDate } from './date'

export const getFileNameByPath = (path?: string | null): string =>
  path ? (withForwardSlashes(path).split('/').at(-1) ?? '') : '--'

/** Puts the present moment in place of the template's first "{date}". */
export function generateFileName(template: string, ext = 'wav'): { fileName: string; name: string; ext: string } {
  const name = template.replace('{date}', formatDate(new Date(), 'YYYY-MM-DD HH-mm-ss'))
  return { fileName: `${name}.${ext}`, name, ext }
}
