/*
 * Draws the bar for finding and replacing text in the current run. What is typed or toggled goes
 * into the search part of the media store, `useSearchSegments` counts the matches from there, and
 * the position comes back as the numbers shown. The arrows and the replace buttons call that hook,
 * and closing is left to the parent.
 */
import { QmButton } from '@renderer/components/button/qm-button'
import { QmTooltipButton } from '@renderer/components/button/qm-tooltip-button'
import { QmTextInput } from '@renderer/components/input/qm-text-input'
import { useSearchSegmentSelector } from '@renderer/store/media.store'
import { I18nKey } from '@shared/i18n/keys'
import { SearchStringType } from '@shared/types/enums'
import { ArrowDown, ArrowUp, CaseSensitive, X } from 'lucide-react'
import { type Ref, useEffect } from 'react'
import { useSearchSegments } from './use-search-segments'

const { header } = I18nKey.transcription
/**
 * `as const` keeps the two values as literal types, which props that take a fixed set of names
 * require when this is spread.
 */
const ICON_BUTTON = { size: 'icon', variant: 'ghost' } as const

/** The choice of case is left as it is. */
const AT_REST = {
  searchKeyword: '',
  replaceKeyword: '',
  searchTotal: 0,
  searchHighlightIndex: -1,
  searchHighlightRow: -1,
}

/**
 * The store keeps a list of search types, so the switch writes either an empty list or one with a
 * single entry. The changed `caseSensitive` makes the open bar count again from the first match.
 */
export function ToggleSearchConfig() {
  const { caseSensitive, setSearch } = useSearchSegmentSelector()
  return (
    <QmTooltipButton
      {...ICON_BUTTON}
      tooltip={header.matchCase}
      aria-pressed={caseSensitive}
      className="aria-pressed:bg-primary/10 aria-pressed:text-primary"
      leftSection={<CaseSensitive size={16} />}
      onClick={() => setSearch({ searchType: caseSensitive ? [] : [SearchStringType.CaseSensitive] })}
    />
  )
}

/** A search lasts as long as its bar. `ref` is the search field. */
export function SearchBar({ ref, onClose }: { ref: Ref<HTMLInputElement>; onClose: () => void }) {
  // `current` is the index plus one: the first of four matches shows as 1/4, and the index -1 of
  // an empty result as 0/0.
  const { setSearch, current, total, onSearchInput, onNext, onPrev, onReplaceOne, onReplaceAll } = useSearchSegments()
  // The effect does nothing on mount and returns only a cleanup, which resets the store when the
  // bar is unmounted. Were `setSearch` to change its identity between renders, the cleanup would
  // also run then and clear a search in progress.
  useEffect(() => () => setSearch(AT_REST), [setSearch])
  return (
    <div className="grid grid-cols-[170px_auto] items-center gap-2">
      <QmTextInput ref={ref} placeholder={header.search} onChange={onSearchInput} onEnter={onNext} onEsc={onClose} />
      <div className="flex items-center gap-0.5">
        <output className="min-w-12 flex-1 px-1 text-center text-muted-foreground text-xs tabular-nums">
          {current}/{total}
        </output>
        <ToggleSearchConfig />
        <QmTooltipButton
          {...ICON_BUTTON}
          tooltip={header.previousMatch}
          leftSection={<ArrowUp size={16} />}
          onClick={onPrev}
        />
        <QmTooltipButton
          {...ICON_BUTTON}
          tooltip={header.nextMatch}
          leftSection={<ArrowDown size={16} />}
          onClick={onNext}
        />
        <QmTooltipButton
          {...ICON_BUTTON}
          tooltip={I18nKey.common.close}
          leftSection={<X size={16} />}
          onClick={onClose}
        />
      </div>
      <QmTextInput
        placeholder={header.replace}
        onChange={(replaceKeyword) => setSearch({ replaceKeyword })}
        onEsc={onClose}
      />
      <div className="flex gap-2 *:flex-1">
        <QmButton size="xs" variant="outline" label={header.replace} onClick={onReplaceOne} />
        <QmButton size="xs" variant="outline" label={header.replaceAll} onClick={onReplaceAll} />
      </div>
    </div>
  )
}
