import type { SheetControl } from '../navigation'
import { askToRemove, attempt, type Removal } from './attempt'
import { type Action, useOnce } from './useOnce'

export interface FormOptions {
  /** From `useSheetRoute`, or `useSheet` where the sheet is no route. */
  sheet: SheetControl
  /** Only what is `ready` can be saved. `missing`: the record to edit is gone. */
  state: 'loading' | 'missing' | 'ready'
  /** Why the record could not be read. */
  error?: Error
  onRetry?: Action
  isComplete: boolean
  /** Something was typed. */
  isDirty: boolean
  /** The sheet closes afterwards, unless the answer is false: then there is something to mend. */
  save: () => Promise<unknown>
  /** What the user reads when `save` fails. The sheet stays open with his typing. */
  failure: string
  /** Leave it out for a new record, and for those who may not delete it. */
  removal?: Removal & { remove: () => Promise<unknown> }
}

export type FormSheetState = ReturnType<typeof useFormSheet>

/** For `<FormSheet form={form} …>`. */
export function useFormSheet(options: FormOptions) {
  const { sheet, state, error, onRetry, isComplete, isDirty, save, failure, removal } = options
  const closeAfter = (work: () => Promise<boolean>) => async () => {
    if (await work()) await sheet.close()
  }
  const [saveOnce, isSaving] = useOnce(closeAfter(() => attempt(failure, save)))
  const [removeOnce, isRemoving] = useOnce(
    closeAfter(async () => removal !== undefined && askToRemove(removal, removal.remove)),
  )
  const isBusy = isSaving || isRemoving
  return {
    state,
    error,
    onRetry,
    sheet: { ...sheet.sheet, busy: isBusy, dirty: isDirty },
    close: sheet.close,
    save: saveOnce,
    isSaving,
    canSave: state === 'ready' && isComplete && !isBusy,
    removal:
      removal && state === 'ready'
        ? { label: removal.title, onPress: removeOnce, disabled: isBusy }
        : undefined,
  }
}
