import { NavigationContainer } from '@react-navigation/native'
import { createNativeStackNavigator } from '@react-navigation/native-stack'
import type { ComponentType, ReactNode } from 'react'
import { View } from 'react-native'
import { SafeAreaProvider } from 'react-native-safe-area-context'
import { create } from 'zustand'
import { useActiveStore } from '../src/session/business/useActiveStore'
import { DialogHost, ThemeProvider } from '../src/ui'
import { STORES } from './data'

const useStage = create<{ shown: ReactNode }>(() => ({ shown: null }))

/** The page of the benchmark. It shows only what is being measured. */
export function Stage() {
  const { shown } = useStage()
  return (
    <SafeAreaProvider>
      <ThemeProvider>
        <View style={{ flex: 1 }}>{shown}</View>
      </ThemeProvider>
    </SafeAreaProvider>
  )
}

export const show = (shown: ReactNode) => useStage.setState({ shown })

const Stack = createNativeStackNavigator()

/** A page of the app in the first store, with the shop's data behind it. */
export function showPage(page: ComponentType<never>) {
  useActiveStore.setState({ activeStoreId: STORES[0]!, ownerId: 'lupita' })
  show(
    <>
      <NavigationContainer>
        <Stack.Navigator screenOptions={{ headerShown: false }}>
          <Stack.Screen name="Page" component={page as ComponentType} />
        </Stack.Navigator>
      </NavigationContainer>
      <DialogHost />
    </>,
  )
}

export const nextFrame = () => new Promise(requestAnimationFrame)

/** How long it takes from a change until the row in the middle of the page has this text. */
export async function timeToDraw(text: RegExp, change: () => void) {
  const start = performance.now()
  change()
  while (!text.test(rowInTheMiddle()?.textContent ?? '')) {
    if (performance.now() - start > 10_000) throw new Error(`${text} doesn't appear`)
    await nextFrame()
  }
  return performance.now() - start
}

const rowInTheMiddle = () =>
  document
    .elementsFromPoint(innerWidth / 2, innerHeight / 2)
    .find(({ clientHeight }) => clientHeight >= 60 && clientHeight < 200)
