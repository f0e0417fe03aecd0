import { Component, type ReactElement } from 'react'
import { emit } from '../../lib/appEvents'
import { goBack, navigationRef } from '../navigation'
import { Screen } from './Screen'
import { Failed } from './states'

interface PageBoundaryProps {
  children: ReactElement
  navigation: { addListener(event: 'focus', listener: () => void): () => void }
}

/**
 * Shows a message in place of a page that throws while it is drawn. Without it the whole app would stay white, and
 * again at each start. The page is tried again when people come back to it.
 */
class PageBoundary extends Component<PageBoundaryProps, { hasFailed: boolean }> {
  state = { hasFailed: false }
  private stopListening = () => {}

  static getDerivedStateFromError = () => ({ hasFailed: true })

  componentDidMount() {
    this.stopListening = this.props.navigation.addListener('focus', this.retry)
  }

  /** React hands this error to nobody else on phones. */
  componentDidCatch(error: unknown) {
    emit('onPageFailed', error)
  }

  componentWillUnmount() {
    this.stopListening()
  }

  render() {
    if (!this.state.hasFailed) return this.props.children
    const isFirst = !navigationRef.isReady() || !navigationRef.canGoBack()
    return (
      <Screen scroll={false}>
        <Failed
          icon="alert-circle-outline"
          title="No se pudo mostrar esta página"
          text="Tus datos siguen guardados, y lo demás funciona."
          action={
            isFirst ? { label: 'Reintentar', onPress: this.retry } : { label: 'Volver', onPress: goBack }
          }
        />
      </Screen>
    )
  }

  private retry = () => this.setState({ hasFailed: false })
}

/** For the navigators: `<Stack.Navigator screenLayout={guardPage}>`. */
export const guardPage = ({ children, navigation }: PageBoundaryProps) => (
  <PageBoundary navigation={navigation}>{children}</PageBoundary>
)
