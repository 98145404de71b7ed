// By itself, so that its lazy import brings the highlighter without every grammar that its package holds.
export { createLowlight } from 'lowlight'
