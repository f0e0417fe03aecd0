/** A text for use in HTML: signs like "<" are shown as they were typed, and can't become part of the page. */
export const escapeHtml = (text: string) => text.replace(/[&<>"']/g, (sign) => `&#${sign.charCodeAt(0)};`)
