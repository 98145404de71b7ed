/*
 * Draws the keyboard of the current platform and lights the keys whose names it is given. The
 * names become key codes of the layout, and the codes decide both which keys are lit and where the
 * picture moves. The move needs the keys in the DOM first: a layout effect measures the lit ones,
 * and the view worked out from their boxes is then animated on the whole picture.
 */
import { useI18n } from '@renderer/components/text/use-i18n'
import { motionPreset } from '@renderer/styles/motion'
import { cn } from '@renderer/utils/cn'
import { I18nKey } from '@shared/i18n/keys'
import { AnimatePresence, domAnimation, LazyMotion, MotionConfig, m } from 'motion/react'
import { useLayoutEffect, useRef, useState } from 'react'
import { getCurrentPlatform } from './key-names'
import { findKeyCode, getKeyboardLayout, type LayoutKey } from './keyboard-layouts'
import { focusOnKeys, WHOLE_PICTURE } from './keyboard-view'

const { platform: platformTexts, recording } = I18nKey.dictation.keyboardShortcut
const SPRING = { type: 'spring', stiffness: 100, damping: 15 } as const
/**
 * The ring is mounted only while its key is lit, so the pulse needs no end of its own.
 */
const PULSE = { duration: 1.5, repeat: Number.POSITIVE_INFINITY }
const USUAL_WIDTH_REM = 2.5

/**
 * The width is 2.5rem where the layout gives none, and Space also takes what its row has left. The
 * ring is placed absolutely and the lit key is only scaled, so lighting a key doesn't push its
 * neighbours aside.
 */
function Key({ code, label, width = USUAL_WIDTH_REM, isModifier, isLit }: LayoutKey & { isLit: boolean }) {
  return (
    <span
      data-code={code}
      data-lit={isLit || undefined}
      style={{ width: `${width}rem` }}
      className={cn(
        'flex h-8 min-w-0 items-center justify-center rounded-md border font-medium text-xs shadow-xs @max-md:text-[10px] transition duration-200',
        isModifier ? 'bg-secondary text-muted-foreground' : 'bg-card text-foreground',
        code === 'Space' && 'grow',
        isLit &&
          'relative z-1 scale-110 border-primary bg-primary text-primary-foreground shadow-[0_0_20px] shadow-primary/50',
      )}
    >
      {label}
      {isLit && (
        <m.span
          className="absolute -inset-1 rounded-lg border-2 border-primary"
          animate={{ scale: [1, 1.1, 1], opacity: [0.3, 0.8, 0.3] }}
          transition={PULSE}
        />
      )}
    </span>
  )
}

/** Moves the picture so that the lit keys are well in sight. */
function useFocusedView(litCodes: readonly string[]) {
  const picture = useRef<HTMLDivElement>(null)
  const [view, setView] = useState(WHOLE_PICTURE)
  // The array is new on each render and would run the effect every time, so a string stands for
  // it. Sorted, ControlLeft with KeyA gives 'ControlLeft,KeyA' in whichever order they came.
  const lit = [...litCodes].sort().join()
  useLayoutEffect(() => {
    if (!picture.current) return
    // Offsets know nothing of the zoom in force.
    const keys = [...picture.current.querySelectorAll<HTMLElement>('[data-code]')]
    // The picture has to stay positioned: as the nearest positioned ancestor of the keys it is
    // what their offsets count from, which gives the boxes the same origin as the size passed
    // below.
    const boxes = keys
      .filter(({ dataset }) => lit.split(',').includes(dataset.code ?? ''))
      .map((key) => ({ left: key.offsetLeft, top: key.offsetTop, width: key.offsetWidth, height: key.offsetHeight }))
    setView(focusOnKeys({ width: picture.current.offsetWidth, height: picture.current.offsetHeight }, boxes))
  }, [lit])
  return { picture, view }
}

interface VirtualKeyboardProps {
  /**
   * Set as a class on the picture alone; the badge and the caption keep the theme of the page.
   */
  theme: 'light' | 'dark'
  /** The names of the keys to light. */
  litKeys: readonly string[]
  isRecording: boolean
}

/** A picture of the keyboard, which shows where the keys of a shortcut are. */
export function VirtualKeyboard({ theme, litKeys, isRecording }: VirtualKeyboardProps) {
  const t = useI18n()
  const platform = getCurrentPlatform()
  const layout = getKeyboardLayout(platform)
  // A name that has no key in this layout is dropped, so it neither lights nor moves anything.
  const litCodes = litKeys.flatMap((name) => findKeyCode(layout, name) ?? [])
  const { picture, view } = useFocusedView(litCodes)

  return (
    <LazyMotion features={domAnimation}>
      <MotionConfig reducedMotion="user">
        <div className="@container relative mx-auto w-full max-w-xl select-none">
          <AnimatePresence>
            {isRecording && (
              <m.p
                {...motionPreset.fade}
                className="absolute -top-3 right-3 z-2 flex items-center gap-1.5 rounded-full border bg-popover px-2.5 py-1 font-medium text-xs shadow-sm"
              >
                <span className="size-2 animate-pulse rounded-full bg-destructive" />
                {t(recording.indicator)}
              </m.p>
            )}
          </AnimatePresence>
          <div aria-hidden className={cn(theme, 'overflow-hidden rounded-xl border bg-muted shadow-sm')}>
            <m.div ref={picture} animate={view} transition={SPRING} className="relative space-y-2 p-4">
              {layout.map((row, index) => (
                <div key={row[0]?.code} className={cn('flex justify-center gap-1', index === 0 && 'mb-4')}>
                  {row.map((key) => (
                    <Key key={key.code} {...key} isLit={litCodes.includes(key.code)} />
                  ))}
                </div>
              ))}
            </m.div>
          </div>
        </div>
        <p className="mt-3 text-center text-muted-foreground text-xs">
          {t(platform === 'darwin' ? platformTexts.macosKeyboard : platformTexts.windowsKeyboard)}
        </p>
      </MotionConfig>
    </LazyMotion>
  )
}
