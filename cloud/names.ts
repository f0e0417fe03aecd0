import { invalid } from './errors'

const ROOT = /^projects\/[^/]+\/databases\/[^/]+\/documents(?:\/|$)/

/** The part of a document's full name behind the database: `things/x1`. */
export function pathOf(name: string): string {
  if (!ROOT.test(name)) throw invalid(`Not a document's name: ${name}`)
  return name.replace(ROOT, '')
}

export function documentPathOf(name: string): string {
  const path = pathOf(name)
  const segments = path.split('/')
  if (segments.length % 2 === 1 || segments.includes('')) throw invalid(`Not a document's name: ${name}`)
  return path
}

export const nameOf = (database: string, path: string) => `${database}/documents/${path}`
