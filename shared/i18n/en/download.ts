export const download = {
  errors: {
    networkError: 'The download source could not be reached. Check your connection and try again.',
    requestTimeout: 'The download source took too long to answer. Please try again.',
    proxyError: 'The proxy could not be reached, or it refused the request. Check your proxy settings.',
    permissionDenied: 'Quillmere may not write to this folder. Choose another one, or change its permissions.',
    insufficientSpace: 'The disk is full. Free some space and try again.',
    fileNotFound: 'The download source does not have this file.',
    unknownError: 'The download failed or arrived damaged. Please try again.',
  },
}
