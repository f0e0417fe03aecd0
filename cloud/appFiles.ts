/*
 * Answers a request with a file from the app's folder, choosing the content type by its extension,
 * and falls back to `index.html` for the app's own pages.
 */
import { createReadStream, existsSync, statSync } from 'node:fs'
import type { ServerResponse } from 'node:http'
import { extname, join, normalize } from 'node:path'

const TYPES: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json; charset=utf-8',
  '.map': 'application/json; charset=utf-8',
  '.wasm': 'application/wasm',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.svg': 'image/svg+xml',
  '.ico': 'image/x-icon',
  '.ttf': 'font/ttf',
  '.woff2': 'font/woff2',
}

/** Serves the browser app. An address without a file is a page of the app. */
export function sendAppFile(folder: string, pathname: string, response: ServerResponse): void {
  const asked = join(folder, normalize(decodeURIComponent(pathname)))
  const isFile = existsSync(asked) && statSync(asked).isFile()
  // The extension decides what a missing file means: `/logo.png` gets a 404, while `/ventas` goes
  // on to `index.html`. Otherwise a missing script would be answered with HTML and status 200.
  if (!isFile && extname(pathname)) return void response.writeHead(404).end()
  const file = isFile ? asked : join(folder, 'index.html')
  response.writeHead(200, { 'Content-Type': TYPES[extname(file)] ?? 'application/octet-stream' })
  createReadStream(file).pipe(response)
}
