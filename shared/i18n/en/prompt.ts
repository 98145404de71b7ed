/**
 * A label for a category field and the texts for renaming a note; the instructions for the AI are
 * in `prompts`.
 */
export const prompt = {
  fields: {
    category: 'Category',
  },
  editTitle: {
    title: 'Rename note',
    placeholder: 'Name of the note',
  },
}
