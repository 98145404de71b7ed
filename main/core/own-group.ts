import { readFileSync, type Stats, statSync } from 'node:fs'
import { CONFIG } from './config'

const ACCOUNTS = '/etc/passwd'
const GROUPS = '/etc/group'

const rowsOf = (file: string) =>
  readFileSync(file, 'utf8')
    .split('\n')
    .map((row) => row.split(':'))

/**
 * Most systems give each account a group of its own name, and let that group write whatever the account makes. Accounts of
 * a company's directory are not in these files: nobody can tell here who else has their group.
 */
function ownGroups(): number[] {
  const accounts = rowsOf(ACCOUNTS)
  const own = accounts.filter(([, , uid]) => uid === String(process.getuid?.()))
  const isOwn = (name: string) => own.some(([ownName]) => ownName === name)
  const groups = rowsOf(GROUPS)
  return groups
    .filter(([name = '', , group]) => {
      const withThatGroup = accounts.filter(([, , , main]) => main === group).map(([account = '']) => account)
      // One group may have several names, each with members of its own.
      const members = groups.flatMap(([, , number, list = '']) => (number === group ? list.split(',') : []))
      return isOwn(name) && [...withThatGroup, ...members.filter(Boolean)].every(isOwn)
    })
    .map(([, , group]) => Number(group))
}

let known = { stamp: '', groups: [] as number[] }

function isOwnGroup(group: number): boolean {
  try {
    const stamp = [ACCOUNTS, GROUPS].map((file) => statSync(file).mtimeMs).join()
    if (stamp !== known.stamp) known = { stamp, groups: ownGroups() }
  } catch {
    return false
  }
  return known.groups.includes(group)
}

/** Who may write beside the owner and the group can stand in a list of its own; the group's bits then cover them all. */
async function hasAccessList(place: string): Promise<boolean> {
  const { default: koffi } = await import('koffi')
  const getxattr = koffi.load('libc.so.6').func('int64_t getxattr(const char *, const char *, void *, size_t)')
  return getxattr(place, 'system.posix_acl_access', null, 0) > 0
}

/** Whether anybody but the owner and the administrator may write to `place`. */
export async function isWritableByOthers(place: string, { mode, gid }: Stats): Promise<boolean> {
  if ((mode & 0o022) !== 0o020) return (mode & 0o022) !== 0
  return !CONFIG.isLinux || !isOwnGroup(gid) || hasAccessList(place).catch(() => true)
}
