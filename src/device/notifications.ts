// For browsers, where all of this does nothing: only phones have pushes. People find their notices in the app's inbox.

/** A push that arrives while the app is open: the system shows only those that come while it is closed. */
export interface Push {
  id: string | null
  title: string | null
  body: string | null
  picture: string | null
  data: Record<string, string>
}

export interface Notice {
  id: string
  title: string
  body: string
  picture?: string | null
  /** Comes back when the notice is pressed. */
  data: Record<string, string>
}

/** Why the system should let the app show notices, in the words of its dialog. */
export interface PermissionReason {
  title: string
  message: string
  buttonNeutral: string
  buttonNegative: string
  buttonPositive: string
}

type Stop = () => void

export const osVersion = ''

/** Creates the channel that Android needs for notices. To be called before any is shown. */
export async function createChannel(_name: string): Promise<void> {}

/** Whether the app may show notices. Asks the user if he has not decided yet. */
export const askToNotify = async (_reason: PermissionReason): Promise<boolean> => false

/** The address of this device for pushes. Whoever knows it could write to the user: it belongs in no log. */
export const getPushToken = async (): Promise<string | undefined> => undefined

/** Makes the address invalid, so that later pushes to it reach nobody. Needs a connection. */
export async function discardPushToken(): Promise<void> {}

export async function showNotice(_notice: Notice): Promise<void> {}

export const onPush =
  (_listener: (push: Push) => void): Stop =>
  () => {}

/** The data of each push or notice that is pressed while the app runs. */
export const onPress =
  (_listener: (data: unknown) => void): Stop =>
  () => {}

/** The data of the push or notice that started the app, once. */
export const takeFirstPress = async (): Promise<unknown> => undefined
