/*
 * Prepares what the dialog needs to show its form for one file: the folded field list, the
 * starting values and the warnings that those values already call for. The store's file and media
 * feed both the fields and the values, and the model options decide which starting model can be
 * kept.
 */
import { flattenComboboxData } from '@renderer/components/picker/combobox-data'
import { useTranscribeParamsData } from '@renderer/store/stream.store'
import { gpuAdviceFor } from '../fields/field-effects'
import { useTranscribeFormFields } from '../fields/use-form-fields'
import { useModelOptions } from '../options/model-options'
import { buildDefaultFileTranscribeFormValuesFromSettings } from '../values/default-values'
import { resolveFileTranscribeInitialValues } from '../values/initial-values'

export function useParamsForm() {
  const { file, media } = useTranscribeParamsData()
  const isInLibrary = media !== null
  const fields = useTranscribeFormFields({ hideFile: isInLibrary, hideName: isInLibrary, fileDuration: file.duration })
  const { availableModelOptions, availableModelCount } = useModelOptions(true)
  const models = flattenComboboxData(availableModelOptions).map(({ value }) => value)
  const initialValues = resolveFileTranscribeInitialValues({
    defaultFormValues: buildDefaultFileTranscribeFormValuesFromSettings(file),
    file,
    initParams: media?.initParams,
    // An empty option list rules no model out; otherwise a model has to be among the options.
    hasModel: (model) => models.length === 0 || models.includes(model),
  })
  // The GPU effect answers changes in the form, so advice about the starting values is worked out
  // here.
  const advice = gpuAdviceFor(initialValues)
  return {
    fields,
    initialValues,
    defaultWarningMessages: advice ? [advice] : [],
    hasAnyModelOptions: availableModelCount > 0,
  }
}
