/*
 * Labels the French text-formatting toolbar, from headings and lists to links and images,
 * including messages for bad input.
 */
import type { Translated } from '../locale-module'

/**
 * Two entries are named code: format.code labels inline text, block.code a whole block. Likewise
 * image.label names one image and image.filter the plural.
 */
export const editing: Translated<'editing'> = {
  toolbar: 'Mise en forme',
  style: { heading1: 'Grand titre', heading2: 'Titre moyen', heading3: 'Petit titre' },
  format: {
    bold: 'Gras',
    italic: 'Italique',
    underline: 'Souligné',
    strike: 'Barré',
    code: 'Code',
    clear: 'Effacer la mise en forme',
  },
  block: {
    bulletList: 'Liste à puces',
    orderedList: 'Liste numérotée',
    quote: 'Citation',
    code: 'Bloc de code',
    divider: 'Séparateur',
  },
  link: {
    add: 'Ajouter un lien',
    address: 'Adresse web ou e-mail',
    invalid: 'Ce n’est ni une adresse web ni une adresse e-mail.',
    open: 'Ouvrir le lien',
    edit: 'Modifier l’adresse',
    remove: 'Retirer le lien',
  },
  image: {
    add: 'Ajouter une image',
    label: 'Image',
    filter: 'Images',
    remove: 'Retirer l’image',
    unreadable: 'Cette image n’a pas pu être lue.',
  },
}
