/** Browsers make no files of a page, but offer to save what they print as a PDF. */
export async function printPage(html: string): Promise<undefined> {
  const frame = document.createElement('iframe')
  // Not hidden: some browsers print only what is displayed.
  frame.style.cssText = 'position: fixed; width: 0; height: 0; border: 0'
  frame.srcdoc = html
  await new Promise((resolve) => {
    frame.onload = resolve
    document.body.append(frame)
  })
  const page = frame.contentWindow!
  page.onafterprint = () => frame.remove()
  page.print()
}
