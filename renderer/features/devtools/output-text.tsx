/** What a test or a request has answered, to be read, selected and scrolled. */
export function OutputText({ label, text }: { label: string; text: string }) {
  return (
    <section
      aria-label={label}
      // biome-ignore lint/a11y/noNoninteractiveTabindex: without it the keyboard could not scroll.
      tabIndex={0}
      className="max-h-60 overflow-auto rounded-lg bg-muted px-3 py-2"
    >
      <pre className="wrap-anywhere select-text whitespace-pre-wrap font-mono text-xs leading-relaxed">{text}</pre>
    </section>
  )
}
