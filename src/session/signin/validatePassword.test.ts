import { validatePassword } from './validatePassword'

it.each([
  ['Ab1', ['8 caracteres']],
  ['abcdefg1', ['mayúscula']],
  ['ABCDEFG~', ['minúscula']],
  // Neither a space nor an accent makes up for the number.
  ['Abcdefg ñÁ¿', ['número']],
  ['á', ['8 caracteres', 'mayúscula', 'minúscula', 'número']],
  ['Contra señ@', []],
])('%s lacks %j', (password, lacking) => {
  const { isValid, errors } = validatePassword(password)
  expect(errors).toEqual(lacking.map((word) => expect.stringContaining(word)))
  expect(isValid).toBe(lacking.length === 0)
})
