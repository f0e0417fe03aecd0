import { Card, type IconName, Row, Sheet } from '../../ui'

type Choose = () => void

interface AddProductMethodModalProps {
  isVisible: boolean
  onClose: () => void
  isLibreria: boolean
  onSelectISBN: Choose
  onSelectProduct: Choose
  onSelectService: Choose
  onSelectKit: Choose
}

/** Asks what kind of item is to be added to the catalogue. Bookshops begin with the book. */
export function AddProductMethodModal({ isVisible, onClose, isLibreria, ...on }: AddProductMethodModalProps) {
  return (
    <Sheet
      visible={isVisible}
      onClose={onClose}
      icon="package-variant-plus"
      title="Agregar Nuevo Ítem"
      subtitle="Selecciona el tipo de ítem para registrar"
    >
      {isLibreria && (
        <Option
          icon="barcode-scan"
          title="ISBN (Automático)"
          description="Busca por código ISBN y completa los datos automáticamente"
          onSelect={on.onSelectISBN}
        />
      )}
      <Option
        icon={isLibreria ? 'pencil-outline' : 'cube-outline'}
        title="Nuevo Producto"
        description={
          isLibreria
            ? 'Ingresa manualmente nombre, precio, categorías y stock'
            : 'Crea un producto físico con control de inventario y variantes'
        }
        onSelect={on.onSelectProduct}
      />
      {!isLibreria && (
        <Option
          icon="wrench-outline"
          title="Nuevo Servicio"
          description="Crea un servicio intangible sin control de stock"
          onSelect={on.onSelectService}
        />
      )}
      <Option
        icon="package-variant"
        title="Nuevo Kit de Productos"
        description={`Agrupa varios productos para venderlos en ${isLibreria ? 'conjunto' : 'combo'}`}
        onSelect={on.onSelectKit}
      />
    </Sheet>
  )
}

interface OptionProps {
  icon: IconName
  title: string
  description: string
  onSelect: Choose
}

const Option = ({ icon, title, description, onSelect }: OptionProps) => (
  <Card>
    <Row icon={icon} title={title} subtitle={description} chevron onPress={onSelect} />
  </Card>
)
