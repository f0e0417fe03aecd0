/** The number of digits in a Mexican number with the prefix "+52 1". */
const LONGEST = 13

/**
 * The digits of a typed number, as a field keeps them while somebody types: the prefix of the country may be among
 * them.
 */
export const typedPhone = (text: string) => text.replace(/\D/g, '').slice(0, LONGEST)

/** The ten digits of a typed number: "+52 33 1234 5678" is 3312345678. Not for stored numbers, which may be foreign. */
export const localPhone = (text: string) =>
  typedPhone(text)
    .replace(/^521?(?=\d{10}$)/, '')
    .slice(0, 10)

/**
 * The number for a link to WhatsApp, with the code of the country: numbers of ten digits are Mexican. Use the code
 * "521" to send a file: then WhatsApp only finds a chat by its internal name, which has this additional 1 for Mexican
 * numbers.
 */
export function whatsAppNumber(phone: string | null | undefined, country: '52' | '521' = '52'): string {
  const digits = (phone ?? '').replace(/\D/g, '')
  return digits.length === 10 ? country + digits : digits
}
