import { createHash } from 'node:crypto'
import type { Plugin } from 'vite'

const INLINE_SCRIPT = /<script(?![^>]*\ssrc=)[^>]*>(.*?)<\/script>/gs
const CHARSET = /<meta charset[^>]*>/i

/** Browsers hash a script after they have turned its line endings into line feeds. */
const hashOf = (script: string) =>
  `'sha256-${createHash('sha256').update(script.replace(/\r\n?/g, '\n')).digest('base64')}'`

/** A page holds the bridge, so it runs only our own script files and the very scripts written into its markup. */
function contentPolicyFor(html: string): string {
  const hashes = [...html.matchAll(INLINE_SCRIPT)].map(([, script = '']) => hashOf(script))
  return [
    "default-src 'self' 'unsafe-inline' quillmere: data: blob: http://localhost:*",
    "connect-src 'self' http: https: ws: wss: quillmere:",
    "img-src 'self' https: quillmere: data: blob: http://localhost:*",
    ["script-src 'self'", ...hashes].join(' '),
    "object-src 'none'",
  ].join('; ')
}

/** Declares the policy in every page, after all other plugins have had their say about its scripts. */
export function contentPolicy(): Plugin {
  return {
    name: 'content-policy',
    transformIndexHtml: {
      order: 'post',
      handler(html, { filename }) {
        if (!CHARSET.test(html)) throw new Error(`${filename} must begin its head with its character set`)
        const policy = `<meta http-equiv="Content-Security-Policy" content="${contentPolicyFor(html)}" />`
        return html.replace(CHARSET, (charset) => `${charset}\n    ${policy}`)
      },
    },
  }
}
