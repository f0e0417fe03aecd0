import { getDocumentAsync } from 'expo-document-picker'

const types = {
  spreadsheet: [
    'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
    'application/vnd.ms-excel',
    'text/csv',
    // Other names that many phones have for such files.
    'text/comma-separated-values',
  ],
  json: ['application/json'],
}

export interface PickedFile {
  name: string
  /** The address of the file. */
  uri: string
}

/** Null when the user chose nothing. */
export async function pickFile(type: keyof typeof types): Promise<PickedFile | null> {
  const { assets } = await getDocumentAsync({ type: types[type], base64: false })
  return assets?.[0] ?? null
}
