import type { IncomingMessage, ServerResponse } from 'node:http'

export async function readBytes(request: IncomingMessage): Promise<Buffer> {
  const chunks: Buffer[] = []
  for await (const chunk of request) chunks.push(chunk)
  return Buffer.concat(chunks)
}

export const readText = async (request: IncomingMessage) => (await readBytes(request)).toString('utf8')

export function sendJson(response: ServerResponse, content: unknown, status = 200): void {
  response.writeHead(status, { 'Content-Type': 'application/json; charset=utf-8' })
  response.end(JSON.stringify(content))
}

export function sendPage(response: ServerResponse, title: string, body: string, status = 200): void {
  response.writeHead(status, { 'Content-Type': 'text/html; charset=utf-8' })
  response.end(`<!doctype html>
<html lang="es-MX">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<link rel="icon" href="data:,">
<title>${escapeHtml(title)}</title>
<style>
  body { font: 16px/1.5 system-ui, sans-serif; max-width: 40rem; margin: 2rem auto; padding: 0 1rem; color: #1f2937 }
  article { border: 1px solid #d1d5db; border-radius: 12px; padding: 0 1rem; margin: 1rem 0 }
  input, button { font: inherit; padding: .5rem .75rem; border-radius: 8px; border: 1px solid #9ca3af }
  button { background: #137fec; border-color: #137fec; color: #fff; cursor: pointer }
</style>
<h1>${escapeHtml(title)}</h1>
${body}
</html>`)
}

export const escapeHtml = (text: string) =>
  text.replace(/[&<>"']/g, (character) => `&#${character.charCodeAt(0)};`)
