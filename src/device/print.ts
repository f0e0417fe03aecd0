import { printToFileAsync } from 'expo-print'

/** Makes a PDF of a page of HTML. Gives its address, or nothing where a browser has printed the page itself. */
export const printPage = async (html: string): Promise<string | undefined> =>
  (await printToFileAsync({ html })).uri
