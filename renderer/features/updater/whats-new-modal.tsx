/*
 * Shows the release notes of one version in a modal. The entry is loaded when the modal opens and
 * then kept in its state, while the language is applied at each rendering, so a change of language
 * redraws the notes without another read. Sections without content are left out. Closing the modal
 * from within reports the version as seen, whether or not any notes could be shown.
 */
import { QmModal } from '@renderer/components/dialog/qm-modal'
import { Badge } from '@renderer/components/display/badge'
import { useI18n } from '@renderer/components/text/use-i18n'
import { useConfigStore } from '@renderer/store/config.store'
import { I18nKey } from '@shared/i18n/keys'
import { type ReactNode, useEffect, useState } from 'react'
import { type Changelog, type FeatureGroup, loadVersionEntry, notesIn, type VersionEntry } from './changelog'
import { markVersionSeen } from './use-whats-new'

const { sections, empty } = I18nKey.welcome.whatsnew
/**
 * This is also the order on the screen. Each name serves both as a field of ReleaseNotes and as a
 * key of the section titles, so a new one has to exist in both.
 */
const LESSER_SECTIONS = ['fixes', 'perf', 'breaking'] as const

function Section({ title, children }: { title: string; children: ReactNode }) {
  const t = useI18n()
  return (
    <section className="space-y-2">
      <h3 className="font-semibold">{t(title)}</h3>
      {children}
    </section>
  )
}

/**
 * The text of an item is its React key, so the items of one list have to differ from each other.
 */
function Bullets({ items = [] }: { items?: string[] }) {
  return (
    <ul className="list-disc space-y-1 pl-5 text-secondary-foreground marker:text-control">
      {items.map((item) => (
        <li key={item}>{item}</li>
      ))}
    </ul>
  )
}

function FeatureCard({ group: { icon, title, badge, items } }: { group: FeatureGroup }) {
  return (
    <div className="space-y-1.5 rounded-lg border p-3">
      <h4 className="flex items-center gap-2 font-medium">
        {icon && <span aria-hidden>{icon}</span>}
        {title}
        {badge && <Badge variant="secondary">{badge}</Badge>}
      </h4>
      <Bullets items={items} />
    </div>
  )
}

function Notes({ entry }: { entry: VersionEntry }) {
  const language = useConfigStore((store) => store.language)
  // Missing lists become empty ones, so a version without notes in any usable language still shows
  // its badges.
  const { highlights = [], features = [], ...notes } = notesIn(language, entry)
  // Drops the sections that are missing or empty. With two fixes and an empty `perf`, only `fixes`
  // is left; with nothing left, the dividing line goes as well.
  const lesser = LESSER_SECTIONS.filter((name) => notes[name]?.length)
  return (
    <div className="space-y-5">
      <div className="flex gap-2">
        <Badge>{entry.version}</Badge>
        {entry.date && <Badge variant="outline">{entry.date}</Badge>}
      </div>
      {highlights.length > 0 && (
        <Section title={sections.highlights}>
          <Bullets items={highlights} />
        </Section>
      )}
      {features.length > 0 && (
        <Section title={sections.features}>
          {features.map((group) => (
            <FeatureCard key={group.key} group={group} />
          ))}
        </Section>
      )}
      {lesser.length > 0 && (
        <div className="space-y-5 border-t pt-5">
          {lesser.map((name) => (
            <Section key={name} title={sections[name]}>
              <Bullets items={notes[name]} />
            </Section>
          ))}
        </div>
      )}
    </div>
  )
}

interface WhatsNewModalProps {
  /** Left out, the dialog keeps the flag itself, starting from `defaultOpen`. */
  open?: boolean
  /**
   * Read at the first rendering only; a later change has no effect.
   */
  defaultOpen?: boolean
  /**
   * Called at each closing from within. An owner that passes `open` has to clear its flag here, or
   * the dialog stays.
   */
  onClose?(): void
  /** Its first entry is shown in place of the shipped notes, for a preview. */
  mockChangelog?: Changelog
}

/** The release notes of the running version. Closing it counts as having seen them. */
export function WhatsNewModal({ defaultOpen = false, onClose, mockChangelog, ...props }: WhatsNewModalProps) {
  const t = useI18n()
  const [ownOpen, setOwnOpen] = useState(defaultOpen)
  const [entry, setEntry] = useState(mockChangelog?.versions[0])
  // True from the start unless there is a mock, so that the first opening does not claim for a
  // moment that there are no notes.
  const [isLoading, setIsLoading] = useState(!mockChangelog)
  // A given false wins too; only an `open` that is left out falls back to the dialog's own flag.
  const open = props.open ?? ownOpen

  useEffect(() => {
    // An entry that was found is never loaded again. After a failure `entry` stays undefined and
    // none of the dependencies has changed, so nothing is retried until `open` changes.
    if (!open || entry || mockChangelog) return
    setIsLoading(true)
    // Notes that cannot be read are no error to show; the next opening tries again.
    void loadVersionEntry()
      .then(setEntry, () => {})
      .finally(() => setIsLoading(false))
  }, [open, entry, mockChangelog])

  // The own flag is cleared in either mode, but shows only when `open` is left out. Nothing waits
  // for the mark, and markVersionSeen handles its own failure, so closing cannot be held up by it.
  function close() {
    setOwnOpen(false)
    onClose?.()
    void markVersionSeen()
  }

  return (
    <QmModal opened={open} size="xl" scrollMode="content-fit" title={I18nKey.welcome.panel.whatsNew} onClose={close}>
      {entry ? (
        <Notes entry={entry} />
      ) : (
        <p className="text-muted-foreground">{t(isLoading ? I18nKey.common.dataLoading : empty)}</p>
      )}
    </QmModal>
  )
}
