import { Roboto_400Regular } from '@expo-google-fonts/roboto/400Regular'
import { Roboto_500Medium } from '@expo-google-fonts/roboto/500Medium'
import { Roboto_700Bold } from '@expo-google-fonts/roboto/700Bold'

// One family with three weights, so that styles only have to name the weight. For the browser Metro turns
// a font file into its address.
const faces = [
  ['400', Roboto_400Regular],
  ['500', Roboto_500Medium],
  ['700', Roboto_700Bold],
] as const

// As a style sheet: pictures of a ticket are drawn from a copy of the page, which has nothing that a script has added.
const sheet = document.createElement('style')
sheet.textContent = faces
  .map(
    ([weight, file]) =>
      `@font-face { font-family: Roboto; font-weight: ${weight}; font-display: swap; src: url(${file}) }`,
  )
  .join('\n')
document.head.append(sheet)

for (const [weight] of faces) {
  document.fonts
    .load(`${weight} 16px Roboto`)
    .catch((error) => console.warn('Could not load the font Roboto', weight, error))
}
