interface ValueRowProps {
  label: string
  value: string
}

/** Every row but the first is set off from the one above. */
export const ValueRow = ({ label, value }: ValueRowProps) => (
  <div className="flex justify-between gap-4 py-1.5 not-first:border-t">
    <span className="text-muted-foreground">{label}</span>
    <span className="text-right">{value}</span>
  </div>
)

export const ValueRows = ({ rows }: { rows: ValueRowProps[] }) => (
  <div>
    {rows.map((row) => (
      <ValueRow key={row.label} label={row.label} value={row.value} />
    ))}
  </div>
)
