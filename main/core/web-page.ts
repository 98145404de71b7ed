import { openFile } from './open-folder'

/** What a site that wants a login, or a wireless network, sends in place of a file. */
export async function holdsWebPage(path: string): Promise<boolean> {
  const file = await openFile(path)
  const { buffer } = await file.read(Buffer.alloc(512), 0, 512, 0).finally(() => file.close())
  return /^\s*<(!doctype html|html|head|body|script)\b/i.test(buffer.toString('utf8'))
}
