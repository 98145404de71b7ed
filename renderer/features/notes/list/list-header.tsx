/*
 * Renders the controls above the note list: a search box, a sort menu and, where there is
 * something to choose between, a row of kinds. Each control reads its value from the media store
 * and writes back through the store's actions, so the components pass no state to each other and
 * the list can react to the same store. The kinds on offer are worked out from the notes in the
 * store and the kind now chosen. The label map is shared with the rows of the list, which use it
 * for their badges.
 */
import { QmSegmentedControl, type SegmentOption } from '@renderer/components/choice/qm-segmented-control'
import { QmTextInput } from '@renderer/components/input/qm-text-input'
import { QmDropdownMenu } from '@renderer/components/overlay/qm-dropdown-menu'
import {
  type MediaFilteredType,
  type MediaSortBy,
  useMediaActionsSelector,
  useMediaStore,
} from '@renderer/store/media.store'
import { I18nKey } from '@shared/i18n/keys'
import { AudioFileType } from '@shared/types/enums'
import { ArrowDownUp, AudioLines, FileAudio, Link, Mic, Search } from 'lucide-react'
import { memo, useEffect, useMemo, useState } from 'react'
import { isAllOrFiles, sortCompareFns } from './use-list'

const kinds = I18nKey.options.audioType

export const fileTypeLabelMap: Record<AudioFileType, string> = {
  [AudioFileType.File]: kinds.file,
  [AudioFileType.Recording]: kinds.recording,
  [AudioFileType.RealTime]: kinds.realtime,
  [AudioFileType.Link]: kinds.link,
}

const iconTab = (value: AudioFileType, icon: SegmentOption['icon']) => ({
  value,
  icon,
  label: '',
  tooltip: fileTypeLabelMap[value],
})

/** Five words do not fit the column in any language, so the kinds show as icons that carry their names. */
const TabOptions: SegmentOption<MediaFilteredType>[] = [
  { value: 'all', label: kinds.all },
  iconTab(AudioFileType.File, FileAudio),
  iconTab(AudioFileType.Recording, Mic),
  iconTab(AudioFileType.RealTime, AudioLines),
  iconTab(AudioFileType.Link, Link),
]

/** Only kinds that the space holds, and the chosen one. Nothing but files leaves nothing to choose between. */
function useMediaFileType(chosen: MediaFilteredType) {
  const mediaList = useMediaStore((store) => store.mediaList)
  const fileTypeOptions = useMemo(() => {
    // Adding the chosen kind keeps its tab on show after the last note of that kind has gone, so
    // the filter can still be left. With one link note and files chosen, the set holds link, all
    // and file, which gives three tabs.
    const offered = new Set(mediaList.map(({ fileType }): MediaFilteredType => fileType)).add('all').add(chosen)
    // Filtering TabOptions, rather than mapping the set, keeps the tabs in their fixed order
    // whatever the order of the notes. An empty array tells ListHeader to leave the control out.
    return [...offered].every(isAllOrFiles) ? [] : TabOptions.filter(({ value }) => offered.has(value))
  }, [mediaList, chosen])
  return { fileTypeOptions }
}

/**
 * The keys of the comparators are the menu entries, in the order they are declared there. A new
 * comparator therefore appears here by itself and needs a label under the same key in
 * I18nKey.common.sort.
 */
const SORT_OPTIONS = (Object.keys(sortCompareFns) as MediaSortBy[]).map((value) => ({
  value,
  label: I18nKey.common.sort[value],
}))

function SearchBox() {
  const { setSearchListVal } = useMediaActionsSelector()
  const searchListVal = useMediaStore((store) => store.searchListVal)
  // The box starts empty, which clears an earlier search. From then on it follows the store, where others clear it.
  const [hasStarted, setHasStarted] = useState(false)
  useEffect(() => setHasStarted(true), [])
  return (
    <QmTextInput
      placeholder={I18nKey.common.search}
      startIcon={<Search size={14} />}
      className="h-8"
      initialValue={hasStarted ? searchListVal : ''}
      onChange={setSearchListVal}
    />
  )
}

export const ListHeader = memo(function ListHeader() {
  const { setSortBy, setFilteredType } = useMediaActionsSelector()
  const sortBy = useMediaStore((store) => store.mediaSortBy)
  const kind = useMediaStore((store) => store.mediaFilteredType)
  const { fileTypeOptions } = useMediaFileType(kind)
  return (
    <div className="shrink-0 space-y-2 p-2">
      <div className="flex items-center gap-1">
        <div className="min-w-0 flex-1">
          <SearchBox />
        </div>
        <QmDropdownMenu
          radioMode
          options={SORT_OPTIONS}
          value={sortBy}
          onValueChange={setSortBy}
          icon={<ArrowDownUp size={16} />}
          tooltip={I18nKey.common.sort.label}
        />
      </div>
      {fileTypeOptions.length > 0 && (
        <QmSegmentedControl
          hideLabel
          label={I18nKey.transcription.list.kind}
          size="xs"
          data={fileTypeOptions}
          value={kind}
          onChange={setFilteredType}
        />
      )}
    </div>
  )
})
