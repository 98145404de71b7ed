/*
 * Tells whether a host belongs to this computer or its local network, first by its text and then,
 * when a socket looks it up, by the addresses behind it. Callers need both checks, since a socket
 * to a literal address does no look-up.
 */
import { lookup } from 'node:dns'
import { BlockList, isIP, isIPv6, type LookupFunction } from 'node:net'

const NOT_PUBLIC = new BlockList()
for (const subnet of [
  '0.0.0.0/8',
  '10.0.0.0/8',
  '100.64.0.0/10',
  '127.0.0.0/8',
  '169.254.0.0/16',
  '172.16.0.0/12',
  '192.168.0.0/16',
  '224.0.0.0/3',
  '::/96',
  'fc00::/7',
  'fe80::/9',
  'ff00::/8',
]) {
  const [address = '', bits] = subnet.split('/')
  NOT_PUBLIC.addSubnet(address, Number(bits), isIPv6(address) ? 'ipv6' : 'ipv4')
}

export class PrivateAddressError extends Error {}

/** This computer or its local network, by name or by number. */
export function isPrivateHostname(hostname: string): boolean {
  // A URL's hostname keeps the brackets of `[::1]` and the final dot of `localhost.`; either would
  // slip past the tests below.
  const name = hostname
    .trim()
    .toLowerCase()
    .replace(/^\[|\]$|\.$/g, '')
  if (isIP(name)) return NOT_PUBLIC.check(name, isIPv6(name) ? 'ipv6' : 'ipv4')
  return name === '' || /(^|\.)localhost$|\.local$/.test(name)
}

/** A name look-up for sockets that fails when any address of the name is private. */
export const lookUpPublicOnly: LookupFunction = (hostname, options, callback) => {
  // Asks for all addresses even if the caller wants one, then answers in the shape that
  // `options.all` calls for.
  lookup(hostname, { ...options, all: true }, (error, addresses) => {
    const first = addresses?.[0]
    if (error || !first) callback(error, [])
    else if (addresses.some(({ address }) => isPrivateHostname(address)))
      callback(new PrivateAddressError(hostname), [])
    else if (options.all) callback(null, addresses)
    else callback(null, first.address, first.family)
  })
}
