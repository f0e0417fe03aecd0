import { and, eq } from 'drizzle-orm'
import { Image, StyleSheet, View } from 'react-native'
import { db, useLive } from '../../database'
import { alive } from '../../database/query/conditions'
import { useProductStock } from '../../database/stock/useProductStock'
import { categorias, marcas, productos, tiposArticulo, UNLIMITED_STOCK } from '../../database/tables'
import { authorAndPublisher } from '../../inventory/catalogue/books'
import { PriceRange } from '../../inventory/catalogue/PriceRange'
import { usePicture } from '../../inventory/catalogue/usePicture'
import { locationIds, locationPaths } from '../../inventory/ubicaciones/productLocations'
import { formatUnits } from '../../lib/quantities'
import { useWorkplace } from '../../session/business/workplace'
import { useActiveStoreLabel } from '../../session/tiendas/tiendasQueries'
import {
  Amount,
  Card,
  Fact,
  Facts,
  Failed,
  Icon,
  Row,
  Rows,
  radius,
  SecondAction,
  Section,
  Sheet,
  Text,
  Unread,
  useTheme,
} from '../../ui'
import { navigate, type ScreenProps, useSheetRoute } from '../../ui/navigation'
import { toDisplayPath, useLocations } from '../editor/locations'
import { useShownProduct } from '../variants/useShownProduct'
import { useVariants } from '../variants/useVariants'

const queryPreview = (id: string) =>
  db
    .select({
      producto: productos,
      categoria: categorias.nombre,
      subcategoria: tiposArticulo.nombre,
      marca: marcas.nombre,
      libro: authorAndPublisher,
      ubicaciones: locationIds,
    })
    .from(productos)
    .leftJoin(categorias, and(eq(categorias.id, productos.categoriaId), alive(categorias)))
    .leftJoin(tiposArticulo, and(eq(tiposArticulo.id, productos.tipoArticuloId), alive(tiposArticulo)))
    .leftJoin(marcas, and(eq(marcas.id, productos.marcaId), alive(marcas)))
    .where(eq(productos.id, id))

/** A product at a glance: photo, price, what is left of it here. */
export function PreviewProductModal({ route }: ScreenProps<'PreviewProductModal'>) {
  const productoId = useShownProduct(route.params.productoId)
  const { sheet, close } = useSheetRoute()
  const { data, error, retry } = useLive(queryPreview(productoId))
  const found = data?.[0]
  const openEditor = async () => {
    await close()
    navigate('Producto', { productoId })
  }
  return (
    <Sheet
      {...sheet}
      title={found?.producto.nombre ?? 'Producto'}
      subtitle={useActiveStoreLabel()}
      icon="package-variant-closed"
      action={
        found && <SecondAction large icon="open-in-new" label="Ver Detalles Completos" onPress={openEditor} />
      }
    >
      {!data ? (
        <Unread error={error} onRetry={retry} />
      ) : found ? (
        <Preview {...found} />
      ) : (
        <Failed
          icon="package-variant-remove"
          title="Producto no encontrado"
          action={{ label: 'Cerrar', onPress: close }}
        />
      )}
    </Sheet>
  )
}

type PreviewProps = Awaited<ReturnType<typeof queryPreview>>[number]

const showStock = (stock: number) => (stock >= UNLIMITED_STOCK ? 'Ilimitado' : `${formatUnits(stock)}.`)

function Preview({ producto, categoria, subcategoria, marca, libro, ubicaciones }: PreviewProps) {
  const tiendaId = useWorkplace()?.tiendaId ?? ''
  const { colors } = useTheme()
  const { stock } = useProductStock(producto.id, tiendaId)
  const { data: variants = [], error, retry } = useVariants(producto.id, tiendaId)
  const prices = variants.length
    ? variants.map((variante) => variante.precioPublico)
    : [producto.precioPublico]
  const [lowest, highest] = [Math.min(...prices), Math.max(...prices)]
  const picture = usePicture(producto)
  const paths = locationPaths(ubicaciones, useLocations().tree)
  return (
    <>
      {picture ? (
        <Image source={{ uri: picture }} style={styles.picture} accessibilityLabel={producto.nombre} />
      ) : (
        <View style={[styles.picture, styles.noPicture, { backgroundColor: colors.background }]}>
          <Icon name="image-off-outline" size={48} color="textSecondary" />
        </View>
      )}
      <View style={styles.price}>
        <Text color="textSecondary">Precio de Venta</Text>
        {lowest === highest ? (
          <Amount value={lowest} variant="headlineSmall" color="primary" />
        ) : (
          <PriceRange lowest={lowest} highest={highest} />
        )}
      </View>
      <Card padded>
        <Facts>
          <Fact label="Categoría" value={categoria || 'Sin asignar'} />
          <Fact label="Subcategoría" value={subcategoria || 'Sin asignar'} />
          {libro && !marca ? (
            <Fact label="Autor y editorial" value={libro} />
          ) : (
            <Fact label="Marca" value={marca || 'Sin asignar'} />
          )}
          <Fact
            label={variants.length ? 'Stock Total' : 'Stock'}
            value={stock === undefined ? '...' : showStock(stock)}
            color={
              stock === undefined
                ? 'text'
                : stock >= UNLIMITED_STOCK
                  ? 'primary'
                  : stock > 0
                    ? 'text'
                    : 'danger'
            }
          />
          {paths.length > 0 && (
            <Fact
              label={paths.length > 1 ? 'Ubicaciones' : 'Ubicación'}
              value={paths.map(toDisplayPath).join('\n')}
            />
          )}
        </Facts>
      </Card>
      {error && !variants.length && <Unread error={error} onRetry={retry} />}
      {variants.length > 0 && (
        <>
          <Section>VARIANTES</Section>
          <Card>
            <Rows inset={16}>
              {variants.map(({ stock, ...variante }) => (
                <Row
                  key={variante.id}
                  title={variante.attributesSummary || variante.nombre.replace(`${producto.nombre} - `, '')}
                  subtitle={stock === null ? '...' : showStock(stock)}
                  right={<Amount value={variante.precioPublico} />}
                />
              ))}
            </Rows>
          </Card>
        </>
      )}
    </>
  )
}

const styles = StyleSheet.create({
  picture: { width: '100%', height: 200, borderRadius: radius.field },
  noPicture: { alignItems: 'center', justifyContent: 'center' },
  price: { flexDirection: 'row', alignItems: 'baseline', justifyContent: 'space-between' },
})
