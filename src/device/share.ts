import { Directory, File, Paths } from 'expo-file-system'
import Share, { type ShareSingleOptions } from 'react-native-share'
import { filesOf, type Shared, type ShareRequest, Social, type SocialRequest } from './shareRequest'

export { Social }

export const canShareFiles = () => true

const packages = {
  [Social.WHATSAPP]: 'com.whatsapp',
  [Social.WHATSAPP_BUSINESS]: 'com.whatsapp.w4b',
  // No fixed app: every phone has one for SMS.
  [Social.SMS]: undefined,
}

/** Copies a file to the cache folder, the only one that other apps may read. They show the name that it has there. */
async function lend(address: string, filename?: string): Promise<string> {
  if (!address.startsWith('file:')) return address
  const file = new File(address)
  const folder = new Directory(Paths.cache, 'compartidos')
  folder.create({ idempotent: true, intermediates: true })
  // The name may contain that of a customer, with signs that file names can't have.
  const name = filename ? filename.replace(/[\\/:*?"<>|%#]/g, '_') : file.name
  const copy = new File(folder, name.endsWith(file.extension) ? name : name + file.extension)
  await file.copy(copy, { overwrite: true })
  return copy.uri
}

async function prepare({ url, urls, filename, ...request }: ShareRequest) {
  const files = filesOf({ url, urls })
  const name = files.length === 1 ? filename : undefined
  return { request, files: await Promise.all(files.map((file) => lend(file, name))) }
}

/** Opens the system's share sheet. Closing it without a choice is no failure. */
export async function shareOpen(options: ShareRequest): Promise<Shared> {
  const { request, files } = await prepare(options)
  const content = files.length > 1 ? { urls: files } : files[0] ? { url: files[0] } : {}
  await Share.open({ ...request, ...content, failOnCancel: false, useInternalStorage: true })
  return 'sent'
}

/** Opens one app with the message. Fails when the phone doesn't have it, so that the next one can be tried. */
export async function shareSocial({ social, recipient = '', ...options }: SocialRequest): Promise<void> {
  const app = packages[social]
  // The library would open the Play Store and call that a success.
  if (app && !(await Share.isPackageInstalled(app)).isInstalled) throw new Error(`${app} is not installed`)
  const { request, files } = await prepare(options)
  await Share.shareSingle({
    ...request,
    ...(files.length > 0 && { urls: files }),
    social: social as ShareSingleOptions['social'],
    recipient,
    useInternalStorage: true,
  } as ShareSingleOptions)
}
