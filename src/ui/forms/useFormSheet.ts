import type { SheetControl } from '../navigation'
import { askToRemove, attempt, type Removal } from './attempt'
import { type Action, useOnce } from './useOnce'

export interface FormOptions {
  /** From `useSheetRoute`, or `useSheet` where the sheet is no route. */
  sheet: SheetControl
  /** Whether the record is read. `missing`: it was deleted. Only a `ready` form can be saved. */
  state: 'loading' | 'missing' | 'ready'
  /** Why the record could not be read. */
  error?: Error
  onRetry?: Action
  isComplete: boolean
  /** Something was typed. */
  isDirty: boolean
  /**
   * Saves the form, then the sheet closes. If it gives false, the sheet stays open so that something can be corrected.
   */
  save: () => Promise<unknown>
  /** What the user reads when `save` fails. The sheet stays open with his typing. */
  failure: string
  /**
   * How the record is deleted. Without it there is no button for that: for new records, and for people without the
   * right.
   */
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
