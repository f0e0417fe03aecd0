/** What somebody typed, as a page shows it: as it stands, and never as a part of the page. */
export const escapeHtml = (text: string) => text.replace(/[&<>"']/g, (sign) => `&#${sign.charCodeAt(0)};`)
