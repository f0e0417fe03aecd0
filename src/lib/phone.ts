/** So long is a Mexican number with "+52 1" before it. */
const LONGEST = 13

/** What a field keeps of the typing: digits, and room for the country's prefix. */
export const typedPhone = (text: string) => text.replace(/\D/g, '').slice(0, LONGEST)

/** The ten digits of a typed number: "+52 33 1234 5678" is 3312345678. For what was typed anew, not for what is stored. */
export const localPhone = (text: string) =>
  typedPhone(text)
    .replace(/^521?(?=\d{10}$)/, '')
    .slice(0, 10)

/**
 * The number in a link to WhatsApp, which needs the country: ten digits are Mexican ones. A chat that gets a file is
 * found only by its full name, which has a 1 more in Mexico: "521".
 */
export function whatsAppNumber(phone: string | null | undefined, country: '52' | '521' = '52'): string {
  const digits = (phone ?? '').replace(/\D/g, '')
  return digits.length === 10 ? country + digits : digits
}
