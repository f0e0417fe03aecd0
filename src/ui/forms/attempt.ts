import { explain } from '../../lib/problems'
import { confirm, showAlert } from '../windows/dialogs'

/**
 * Does what can fail, and gives whether it was done. The user reads why it was not, or `failure` where the reason says
 * nothing to him.
 */
export async function attempt(failure: string, work: () => Promise<unknown>): Promise<boolean> {
  try {
    return (await work()) !== false
  } catch (error) {
    const reason = explain(error, failure)
    if (reason === failure) console.error(failure, error)
    void showAlert('Error', reason)
    return false
  }
}

export interface Removal {
  /** "Eliminar Cliente" */
  title: string
  /** Names the record, and what is lost with it; it may have to be looked up. */
  question: string | (() => Promise<string>)
  failure: string
}

/** Deletes something if the user says so. Gives whether it is gone. */
export const askToRemove = ({ title, question, failure }: Removal, remove: () => Promise<unknown>) =>
  attempt(failure, async () => {
    const asked = typeof question === 'string' ? question : await question()
    if (!(await confirm(title, asked, { action: 'Eliminar', harmful: true }))) return false
    await remove()
  })
