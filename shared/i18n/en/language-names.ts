/** By code: the few languages of translation services that the platform has no name for. */
export const languageNames = {
  emj: 'Emoji',
  kazlat: 'Kazakh (Latin)',
  mrj: 'Western Mari',
  uzbcyr: 'Uzbek (Cyrillic)',
}
