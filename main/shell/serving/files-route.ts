import { observeOperation } from '@main/core/observe'
import { pathAccess } from '@main/core/path-access'
import { inferContentType } from './content-types'
import { isRegularFile, type SendOutcome, sendFile } from './send-file'

/** Answers as soon as the headers are known; the observed operation goes on until the body has ended. */
export function serveLocalFile(request: Request): Promise<Response> {
  // The query is decoded here and nowhere else: "%2e%2e" in a file's name stays what it is.
  const path = new URL(request.url).searchParams.get('path') ?? ''
  return new Promise((answer, fail) => {
    observeOperation({
      event: 'server.files.serve',
      context: { path },
      handler: async (operation) => {
        operation.addMessage('File request received')
        if (!pathAccess.canRead(path) || !(await isRegularFile(path))) {
          answer(new Response(null, { status: 403 }))
          operation.end({ status: 'fail' })
          return
        }
        const outcome = await new Promise<SendOutcome>((end) => {
          sendFile(request, path, inferContentType(path), end).then(answer, (error) => {
            answer(new Response('Internal Server Error', { status: 500 }))
            end(error)
          })
        })
        if (outcome === 'sent') operation.end({ status: 'success', message: 'File sent successfully' })
        else if (outcome === 'aborted') operation.end({ status: 'fail', message: 'Request aborted' })
        else operation.end({ status: 'fail', message: 'File send failed', extra: { error: String(outcome) } })
      },
    }).catch(fail)
  })
}
