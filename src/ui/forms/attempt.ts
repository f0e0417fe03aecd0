import { explain } from '../../lib/problems'
import { confirm, showAlert } from '../windows/dialogs'

/**
 * Runs work that can fail, and gives whether it succeeded. If not, the user reads the reason, or `failure` where the
 * error's own message isn't meant for users.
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
  /** Names the record, and what is lost with it. A function if that must be read first. */
  question: string | (() => Promise<string>)
  failure: string
}

/** Asks the user, and deletes something if he agrees. Gives whether it was deleted. */
export const askToRemove = ({ title, question, failure }: Removal, remove: () => Promise<unknown>) =>
  attempt(failure, async () => {
    const asked = typeof question === 'string' ? question : await question()
    if (!(await confirm(title, asked, { action: 'Eliminar', harmful: true }))) return false
    await remove()
  })
