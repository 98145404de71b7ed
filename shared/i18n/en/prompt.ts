export const prompt = {
  fields: {
    category: 'Category',
  },
}
