import { showAlert } from './dialogs'
import { useSheetRoute } from './navigation'
import { useOnce } from './useOnce'

interface FormOptions {
  /** Only what is `ready` can be saved. `missing`: the record to edit is gone, or could not be read. */
  state: 'loading' | 'missing' | 'ready'
  isComplete: boolean
  /** Something was typed. */
  isDirty: boolean
  /** The sheet closes afterwards, unless the answer is false: then there is something to mend. */
  save: () => Promise<unknown>
  /** What the user reads when `save` fails. The sheet stays open with his typing. */
  failure: string
}

export type FormSheetState = ReturnType<typeof useFormSheet>

/** For a form that is a route of its own: `<FormSheet form={form} …>`. */
export function useFormSheet({ state, isComplete, isDirty, save, failure }: FormOptions) {
  const { close, sheet } = useSheetRoute()
  const [saveOnce, isSaving] = useOnce(async () => {
    try {
      if ((await save()) === false) return
    } catch (error) {
      console.error(failure, error)
      void showAlert('Error', failure)
      return
    }
    await close()
  })
  return {
    state,
    sheet: { ...sheet, busy: isSaving, dirty: isDirty },
    close,
    save: saveOnce,
    isSaving,
    canSave: state === 'ready' && isComplete,
  }
}
