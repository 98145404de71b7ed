/*
 * Offers a hidden file input that a parent opens through its ref, and a helper that reads the
 * pictures from its change event.
 */
import { type ChangeEvent, type RefObject, useId } from 'react'

interface ImageFileChooserProps {
  ref: RefObject<HTMLInputElement | null>
  onSelect: (change: ChangeEvent<HTMLInputElement>) => unknown
}

/**
 * The accept attribute is just a hint to the dialog, so other files are dropped here.
 */
export const imagesOf = ({ currentTarget }: ChangeEvent<HTMLInputElement>) =>
  [...(currentTarget.files ?? [])].filter(({ type }) => type.startsWith('image/'))

/** The system's file chooser behind a button of ours. */
export function ImageFileChooser({ ref, onSelect }: ImageFileChooserProps) {
  const id = useId()
  return (
    <input
      ref={ref}
      id={id}
      type="file"
      accept="image/*"
      multiple
      hidden
      aria-hidden
      tabIndex={-1}
      onChange={onSelect}
    />
  )
}
