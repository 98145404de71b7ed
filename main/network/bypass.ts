/*
 * Decides whether an address is reached directly. The host is taken from the address and compared
 * first with local names and private networks, then with the hosts from the build settings, which
 * are gathered once at load.
 */
import { BlockList, isIP } from 'node:net'
import { BUILD } from '@shared/build-settings'

const PRIVATE_NETWORKS = new BlockList()
for (const network of ['10.0.0.0/8', '127.0.0.0/8', '192.168.0.0/16', '169.254.0.0/16', '172.16.0.0/12']) {
  const [address = '', bits] = network.split('/')
  PRIVATE_NETWORKS.addSubnet(address, Number(bits))
}
PRIVATE_NETWORKS.addAddress('::1', 'ipv6')
PRIVATE_NETWORKS.addSubnet('fe80::', 16, 'ipv6')
PRIVATE_NETWORKS.addSubnet('fc00::', 7, 'ipv6')

function hostOf(address: string | URL): string | undefined {
  const url = URL.canParse(String(address)) ? new URL(address) : undefined
  // IPv6 hosts lose their brackets, which `isIP` does not accept.
  return url && /^https?:$/.test(url.protocol) ? url.hostname.replace(/^\[|\]$/g, '') : undefined
}

function isLocalHostname(host: string): boolean {
  const family = isIP(host)
  if (family) return PRIVATE_NETWORKS.check(host, family === 6 ? 'ipv6' : 'ipv4')
  return host === 'localhost' || host.endsWith('.local')
}

const SELF_HOSTED_DOMAINS = [BUILD.websiteUrl, BUILD.modelServerUrl, BUILD.accountServerUrl]
const TELEMETRY_DOMAINS = [BUILD.crashServiceDsn, BUILD.gaMeasurementId && BUILD.gaUrl]
/**
 * Settings that are empty or not web addresses drop out here.
 */
const DIRECT_DOMAINS = [...SELF_HOSTED_DOMAINS, ...TELEMETRY_DOMAINS].flatMap((address) => hostOf(address) ?? [])

/** The local network and our own services are always reached directly. */
export function shouldBypass(address: string | URL): boolean {
  const host = hostOf(address)
  // The leading dots make `example.org` cover `api.example.org` but not `myexample.org`. An
  // address without a web host counts as direct.
  return !host || isLocalHostname(host) || DIRECT_DOMAINS.some((domain) => `.${host}`.endsWith(`.${domain}`))
}
