import { Roboto_400Regular } from '@expo-google-fonts/roboto/400Regular'
import { Roboto_500Medium } from '@expo-google-fonts/roboto/500Medium'
import { Roboto_700Bold } from '@expo-google-fonts/roboto/700Bold'

// One family with three weights, so that styles only have to name the weight. For the browser Metro turns
// a font file into its address.
for (const [weight, file] of [
  ['400', Roboto_400Regular],
  ['500', Roboto_500Medium],
  ['700', Roboto_700Bold],
] as const) {
  const face = new FontFace('Roboto', `url(${file})`, { weight, display: 'swap' })
  document.fonts.add(face)
  face.load().catch((error) => console.warn('Could not load the font Roboto', weight, error))
}
