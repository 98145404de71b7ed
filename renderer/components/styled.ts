/** The properties of a primitive widget, with the plain-text `className` that can be merged with the kit's. */
export type Styled<Props> = Omit<Props, 'className'> & { className?: string }
