import { i18nT } from '@renderer/components/text/use-i18n'
import { ipcAction } from '@renderer/ipc/action'
import { toCustomProtocolMediaUrl } from '@renderer/utils/media-url'
import { sendError } from '@renderer/utils/notification'
import { I18nKey } from '@shared/i18n/keys'
import { toPageAddress } from '@shared/page-address'
import type { Editor } from '@tiptap/react'

/** In pixels. An image is saved with every change of its note, so a photo is made smaller first. */
const LONGEST_SIDE = 1600

async function toEmbeddedAddress(file: Blob): Promise<string> {
  const image = await createImageBitmap(file)
  const scale = Math.min(1, LONGEST_SIDE / Math.max(image.width, image.height))
  const canvas = document.createElement('canvas')
  canvas.width = Math.ceil(image.width * scale)
  canvas.height = Math.ceil(image.height * scale)
  canvas.getContext('2d')?.drawImage(image, 0, 0, canvas.width, canvas.height)
  image.close()
  return canvas.toDataURL('image/webp', 0.9)
}

export async function insertImage(editor: Editor, file: Blob | Promise<Blob>): Promise<void> {
  try {
    const src = await toEmbeddedAddress(await file)
    if (editor.isDestroyed) return
    const image = { type: 'image', attrs: { src, alt: '' } }
    const { parent, parentOffset } = editor.state.selection.$to
    const hasTextBehind = parent.isTextblock && parentOffset < parent.content.size
    // Without a line behind it for the caret, the image would stay selected, and the next letter take its place.
    const content = hasTextBehind ? image : [image, { type: 'paragraph' }]
    editor.chain().focus().insertContent(content).run()
  } catch {
    sendError(I18nKey.editing.image.unreadable)
  }
}

export async function chooseImage(editor: Editor): Promise<void> {
  const filters = [{ name: i18nT(I18nKey.editing.image.filter), extensions: ['png', 'jpg', 'jpeg', 'gif', 'webp'] }]
  const [path] = (await ipcAction.file.selectFiles({ multiple: false, filters })) ?? []
  if (!path) return
  const response = fetch(toPageAddress(toCustomProtocolMediaUrl(path)))
  await insertImage(
    editor,
    response.then((answer) => answer.blob()),
  )
}
