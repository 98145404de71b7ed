/*
 * Shows a growing text and animates just the part that was added. Each new text is compared with
 * the last one: what stood before becomes plain text, and the rest becomes a numbered piece. The
 * number is the React key, so a new piece mounts and plays its entry while AnimatePresence lets
 * the old one play its exit.
 */
import { WRITTEN_WITHOUT_BLANKS } from '@shared/utils/join-texts'
import { AnimatePresence, m, useIsPresent, useReducedMotion } from 'motion/react'
import { useState } from 'react'
import { movementOf, type TextAnimation } from './text-animations'

const FIRST_DELAY_SECONDS = 0.01
/**
 * Added once for each character before it: the third starts after 0.01 + 2 * 0.02 = 0.05 seconds.
 */
const STEP_SECONDS = 0.02

interface ShownText {
  text: string
  /** What stood there before the new piece, and does not move. */
  still: string
  piece: string
  pieceNumber: number
}

/** Only what was added moves; a correction is simply there. */
function advance({ text: last, pieceNumber }: ShownText, text: string, isAnimated: boolean): ShownText {
  // From "good mor" to "good morning", "good mor" stands still and "ning" is the piece. "Good
  // evening" does not begin with the old text, so all of it stands still and no piece is left.
  return isAnimated && text.startsWith(last)
    ? { text, still: last, piece: text.slice(last.length), pieceNumber: pieceNumber + 1 }
    : { text, still: text, piece: '', pieceNumber }
}

function Characters({ text, type }: { text: string; type: TextAnimation }) {
  const { initial, animate, exit } = movementOf(type)
  // Runs on across the words, so the characters of a piece come in as one wave and do not start
  // anew with each word.
  let count = 0
  // The group in the pattern keeps the blanks as entries of their own: "a b" gives "a", " " and
  // "b". Spreading a word goes by code points, so an emoji made of a surrogate pair is not cut in
  // two.
  return text.split(/(\s+)/).map((word, index) => (
    // Lines break between words, as they will when the text stands still.
    <span key={index} className={WRITTEN_WITHOUT_BLANKS.test(word) || !word.trim() ? undefined : 'whitespace-nowrap'}>
      {word.trim()
        ? [...word].map((character, place) => (
            <m.span
              key={place}
              className="inline-block origin-left"
              initial={initial}
              animate={{
                ...animate,
                transition: { ...animate.transition, delay: FIRST_DELAY_SECONDS + count++ * STEP_SECONDS },
              }}
              exit={exit}
            >
              {character}
            </m.span>
          ))
        : word}
    </span>
  ))
}

/** Once the next piece has come, it leaves from above the same words, which now stand still. */
function Piece({ before, text, type }: { before: string; text: string; type: TextAnimation }) {
  // False once AnimatePresence keeps the piece only for its exit. It then lies over the block, and
  // the invisible copy of the earlier text pushes it to where it stood.
  const isPresent = useIsPresent()
  const { isPerCharacter, initial, animate, exit } = movementOf(type)
  return (
    <span aria-hidden={!isPresent} className={isPresent ? undefined : 'absolute inset-0'}>
      {!isPresent && <span className="invisible">{before}</span>}
      {isPerCharacter ? (
        <Characters text={text} type={type} />
      ) : (
        <m.span className="relative" initial={initial} animate={animate} exit={exit}>
          {text}
        </m.span>
      )}
    </span>
  )
}

interface IncrementalAnimatedTextProps {
  text: string
  animationType?: TextAnimation
  className?: string
  fontSize?: number
  isAnimated?: boolean
}

export function IncrementalAnimatedText(props: IncrementalAnimatedTextProps) {
  const { text, animationType = 'character-bounce', className, fontSize, isAnimated = true } = props
  const isReduced = useReducedMotion()
  // The first text counts as still, so nothing moves on mounting.
  const [shown, setShown] = useState<ShownText>({ text, still: text, piece: '', pieceNumber: 0 })
  // Setting state while rendering makes React render again at once, before the outdated text is
  // shown. It ends there, because shown.text then equals text.
  if (shown.text !== text) setShown(advance(shown, text, isAnimated && !isReduced))
  return (
    <span className={`relative block ${className ?? ''}`} style={{ fontSize }}>
      {shown.still}
      <AnimatePresence initial={false}>
        {shown.piece && <Piece key={shown.pieceNumber} before={shown.still} text={shown.piece} type={animationType} />}
      </AnimatePresence>
    </span>
  )
}
