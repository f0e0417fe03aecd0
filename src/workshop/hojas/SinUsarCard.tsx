import type { PartLeft } from '../../ledger/repairs/repairParts'
import { counted } from '../../lib/text'
import { Card, Choice, space, Text } from '../../ui'

interface SinUsarProps {
  parts: readonly PartLeft[]
  /** The products that go back. */
  value: readonly string[]
  onChange: (sinUsar: string[]) => void
}

/** Asks which parts of a repair that ends were not used: only they are on the shelf again. */
export const SinUsarCard = ({ parts, value, onChange }: SinUsarProps) => (
  <Card title="Refacciones sin usar" icon="cog-box" padded style={{ gap: space.m }}>
    <Text variant="bodySmall" color="textSecondary">
      Marca las que regresan al inventario. Las demás se quedan como usadas.
    </Text>
    {parts.map(([productoId, nombre, cantidad]) => {
      const isBack = value.includes(productoId)
      return (
        <Choice
          key={productoId}
          multiple
          label={nombre}
          hint={counted(cantidad, 'pieza', 'piezas')}
          chosen={isBack}
          onPress={() => onChange(isBack ? value.filter((id) => id !== productoId) : [...value, productoId])}
        />
      )
    })}
  </Card>
)
