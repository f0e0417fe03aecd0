import { goBack } from '../navigation'
import type { IconName } from '../parts/Icon'
import { Screen } from './Screen'
import { Failed, Unread, type UnreadProps } from './states'

interface UnreadPageProps extends UnreadProps {
  title: string
  /** The record is gone: "No se encontró la orden". */
  missing?: false | { icon: IconName; title: string }
}

/** Shown in place of a record's page while the record is read, when it can't be read, or when it was deleted. */
export const UnreadPage = ({ title, missing, ...read }: UnreadPageProps) => (
  <Screen title={title} onBack={goBack} scroll={false}>
    {missing ? (
      <Failed
        {...missing}
        text="Es posible que se haya eliminado en otro dispositivo."
        action={{ label: 'Volver', onPress: goBack }}
      />
    ) : (
      <Unread {...read} />
    )}
  </Screen>
)
