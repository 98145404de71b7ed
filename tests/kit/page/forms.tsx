/*
 * Renders one form in the page and two in dialogs. The inline form and the first dialog are built
 * from FIELDS and VALUES, the second dialog from a zod schema, and one state value decides which
 * dialog is open.
 */
import { QmDialogAutoForm } from '@renderer/components/auto-form/qm-dialog-auto-form'
import { QmButton } from '@renderer/components/button/qm-button'
import { FieldType, type FormEntry } from '@renderer/components/form/field-schema'
import { QmDialogForm } from '@renderer/components/form/qm-dialog-form'
import { QmForm } from '@renderer/components/form/qm-form'
import { useState } from 'react'
import * as z from 'zod'
import { Row, Shelf } from './shelf'

/**
 * A key addresses a value in VALUES, with a dot for nesting: decoder.threads stands for threads
 * inside decoder.
 */
const FIELDS: FormEntry[] = [
  { key: 'title', type: FieldType.Input, label: 'sample.title', required: true, validateOnBlur: true },
  {
    key: 'speakers',
    type: FieldType.Switch,
    label: 'sample.speakers',
    // VALUES starts with speakers on, so this warning applies from the beginning.
    warningBy: ({ speakers }) => (speakers ? 'sample.help' : undefined),
    children: [
      {
        key: 'threshold',
        type: FieldType.Slider,
        label: 'sample.threshold',
        min: 1,
        max: 9,
        // The slider depends on its parent switch: speakers false hides it, true shows it.
        hiddenBy: ({ speakers }) => !speakers,
      },
    ],
  },
  {
    type: FieldType.Section,
    label: 'sample.advanced',
    fields: [{ key: 'decoder.threads', type: FieldType.Number, label: 'sample.threads', min: 1, max: 8 }],
  },
]
const VALUES = { title: '', speakers: true, threshold: 3, decoder: { threads: 12 } }

/**
 * The descriptions are translation keys, like the labels in FIELDS. The cover field is a plain
 * string here and is turned into a file field by fieldConfig below.
 */
const SCHEMA = z.object({
  title: z.string().min(1).describe('sample.title'),
  model: z.enum(['Tiny', 'Base']).describe('sample.model'),
  date: z.date().optional(),
  speakers: z.boolean().default(true).describe('sample.speakers'),
  cover: z.string().optional(),
  words: z.array(z.object({ word: z.string() })).describe('sample.words'),
})

export function Forms() {
  // Undefined means that no dialog is open. A single value keeps the two from being open together.
  const [open, setOpen] = useState<'described' | 'schema'>()
  // Shared by both dialogs. Their setOpen ignores its argument and just closes, because opening is
  // done by the buttons.
  const dialog = { title: 'common.configureSettings', setOpen: () => setOpen(undefined), onSubmit: () => true }
  return (
    <Shelf name="Forms">
      <QmForm fields={FIELDS} initialValues={VALUES} />
      <Row>
        <QmButton size="sm" variant="outline" label="Described form" onClick={() => setOpen('described')} />
        <QmButton size="sm" variant="outline" label="Schema form" onClick={() => setOpen('schema')} />
      </Row>
      <QmDialogForm {...dialog} opened={open === 'described'} fields={FIELDS} initialValues={VALUES} />
      <QmDialogAutoForm
        {...dialog}
        opened={open === 'schema'}
        formSchema={SCHEMA}
        fieldConfig={{ cover: { fieldType: 'file' } }}
      />
    </Shelf>
  )
}
