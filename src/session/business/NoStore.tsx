import { Empty, Failed, MainAction } from '../../ui'
import { navigate } from '../../ui/navigation'
import { chooseOtherBusiness } from './chooseOtherBusiness'
import { usePermissions } from './permissions'

/** There is nothing to show yet. Only the owner can change that by himself: he sets up the business. */
export function NoStore() {
  if (usePermissions().isOwner) {
    return (
      <Empty
        icon="store-plus-outline"
        title="Tu negocio aún no tiene tienda"
        text="Configura tu negocio para empezar a vender."
      >
        <MainAction label="Configurar negocio" onPress={() => navigate('Bienvenida')} />
      </Empty>
    )
  }
  return (
    <Failed
      icon="store-alert-outline"
      title="Aún no tienes una tienda"
      text="Pide al dueño del negocio que te asigne una. En cuanto lo haga, podrás empezar."
      action={{ label: 'Elegir otro negocio', onPress: chooseOtherBusiness }}
    />
  )
}
