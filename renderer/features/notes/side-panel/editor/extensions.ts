import Image from '@tiptap/extension-image'
import StarterKit from '@tiptap/starter-kit'

// These extensions are also the sanitiser. Stored and pasted HTML is parsed outside the page, and only the elements and
// attributes that they describe are built from it.

const isSafeLink = (address: string) => /^(https?:\/\/|mailto:)\S+$/i.test(address)

/** An image lives in the note itself. One that had to be fetched would tell its server whenever the note is opened. */
const EmbeddedImage = Image.extend({
  parseHTML: () => [{ tag: 'img[src^="data:image/"]' }],
  addInputRules: () => [],
})

const Basics = StarterKit.configure({
  heading: { levels: [1, 2, 3] },
  link: {
    openOnClick: false,
    defaultProtocol: 'https',
    // While typing, the editor asks about the bare text, to which it then adds the scheme.
    isAllowedUri: (address) => isSafeLink(address) || /^[\w-]+(\.[\w-]+)+(\/\S*)?$/.test(address),
  },
})

export const EXTENSIONS = [Basics, EmbeddedImage]

/** What the user typed as a link's address, with a scheme. Nothing when it is no web or mail address. */
export function toLinkAddress(text: string): string | undefined {
  const typed = text.trim()
  const hasScheme = /^[a-z][a-z+-]*:(?!\d)/i.test(typed)
  const address = hasScheme ? typed : `${/^[^/]+@/.test(typed) ? 'mailto:' : 'https://'}${typed}`
  return isSafeLink(address) ? address : undefined
}
