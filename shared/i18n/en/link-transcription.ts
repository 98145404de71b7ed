/**
 * Supplies texts for transcribing from links, most of them about the proxy that downloads go
 * through. The password texts come in two sets, `Secure` for a password stored encrypted and
 * `Memory` for one kept until the program quits. Label and placeholder have to come from the same
 * set, or the form contradicts itself about where the password goes. `connectionFailed` has a slot
 * for the reason: with "Proxy connection failed" it reads "Not connected: Proxy connection
 * failed". `proxyCoverageHint` tells users which addresses bypass the proxy, so it has to change
 * together with that behaviour.
 */
export const linkTranscription = {
  errorMessages: {
    configError: 'The saved download settings could not be read',
  },
  errorDetails: {
    technicalDetails: 'Technical details',
  },
  errorSolutions: {
    checkProxy: 'A proxy is switched on. Check its settings, or try without it.',
  },
  settings: {
    proxySettings: 'Proxy',
    enableProxy: 'Use a proxy',
    proxyCoverageHint:
      "For downloads and other requests to the internet. Local addresses and Quillmere's own servers are reached directly.",
    proxyProtocol: 'Protocol',
    proxyHost: 'Host',
    proxyPort: 'Port',
    proxyUsername: 'User name',
    proxyUsernamePlaceholderOptional: 'Optional',
    proxyPassword: 'Password',
    proxyPasswordStorageSecure: 'Stored encrypted',
    proxyPasswordStorageMemory: 'Kept until you quit',
    proxyPasswordPlaceholderOptionalSecure: 'Optional, stored encrypted',
    proxyPasswordPlaceholderOptionalMemory: 'Optional, kept until you quit',
    proxyIncomplete: 'The proxy is used once it has a host and a port.',
    testConnection: 'Test connection',
    connectionTesting: 'Testing...',
    connectionSuccess: 'The proxy works',
    connectionFailed: 'Not connected: {{error}}',
    proxyTest: {
      working: 'Proxy connection is working correctly',
      disabled: 'Proxy is not enabled',
      invalid: 'Invalid proxy configuration',
      failed: 'Proxy connection failed',
      crashed: 'Proxy test failed with exception',
      unanswered: 'Failed to test proxy connection',
    },
    recognitionTimeout: 'Link Recognition Timeout',
    timeout: 'Download Timeout',
  },
  transcriptDetailTitle: 'Transcript',
  transcription: {
    empty: 'This transcription has no text.',
  },
}
