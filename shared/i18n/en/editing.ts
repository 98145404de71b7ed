/**
 * Holds the English labels and messages of the text editor's formatting tools. The groups follow
 * what a command acts on, so the same key can occur twice with another meaning: `format.code`
 * marks text as code, `block.code` makes a whole code block. `link.invalid` names both accepted
 * kinds, web and mail addresses, and has to change if the accepted kinds do.
 */
export const editing = {
  toolbar: 'Formatting',
  style: { heading1: 'Large heading', heading2: 'Medium heading', heading3: 'Small heading' },
  format: {
    bold: 'Bold',
    italic: 'Italic',
    underline: 'Underline',
    strike: 'Strike through',
    code: 'Code',
    clear: 'Clear formatting',
  },
  block: {
    bulletList: 'Bulleted list',
    orderedList: 'Numbered list',
    quote: 'Quotation',
    code: 'Code block',
    divider: 'Dividing line',
  },
  link: {
    add: 'Add a link',
    address: 'Web or mail address',
    invalid: 'This is not a web or mail address.',
    open: 'Open the link',
    edit: 'Change the address',
    remove: 'Remove the link',
  },
  image: {
    add: 'Add an image',
    label: 'Image',
    filter: 'Images',
    remove: 'Remove the image',
    unreadable: 'This image could not be read.',
  },
}
