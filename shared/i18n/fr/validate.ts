/*
 * Words failed field checks in French.
 */
import type { Translated } from '../locale-module'

/**
 * The three range texts end in a colon and space, so a limit can follow directly.
 */
export const validate: Translated<'validate'> = {
  required: 'Ce champ est obligatoire',
  tooMin: 'La longueur est inférieure au minimum requis : ',
  tooMax: 'La longueur dépasse le maximum autorisé : ',
  notIntRange: 'La valeur n’est pas dans la plage autorisée : ',
}
