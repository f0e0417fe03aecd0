import { formPage, goBack } from '../navigation'
import { type FormOptions, useFormSheet } from './useFormSheet'
import { useLeaveGuard } from './useLeaveGuard'

export const UNSAVED = {
  title: 'Cambios sin guardar',
  message: 'Si sales ahora, se pierde lo que escribiste.',
  action: 'Salir sin guardar',
}

/** `useFormSheet` for a form that is a page of its own. Once it is saved, the page closes. */
export function useFormPage(options: Omit<FormOptions, 'sheet'>) {
  const { allowLeaving, whileSaving } = useLeaveGuard(options.isDirty, UNSAVED)
  const sheet = formPage(() => {
    allowLeaving()
    goBack()
  })
  return useFormSheet({ ...options, sheet, save: () => whileSaving(options.save) })
}
