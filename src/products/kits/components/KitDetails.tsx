import { StyleSheet, View } from 'react-native'
import { useLive } from '../../../database'
import { queryClasses } from '../../../inventory/clasificacion/classQueries'
import { useScannerStore } from '../../../inventory/useScannerStore'
import { useWorkplace } from '../../../session/business/workplace'
import { Card, space, TextField, useFormFields, useIsWide } from '../../../ui'
import { navigate } from '../../../ui/navigation'
import { ClassificationField } from '../../editor/components/ClassificationField'
import { PhotoArea } from '../../editor/components/PhotoArea'
import type { KitForm } from '../kitForm'

interface KitDetailsProps {
  form: KitForm
  change: (change: Partial<KitForm>) => void
  readOnly: boolean
}

/** Its photo, and what it is called and found by. */
export function KitDetails({ form, change, readOnly }: KitDetailsProps) {
  const isWide = useIsWide()
  const { data: categorias } = useLive(queryClasses('categorias', useWorkplace()?.ownerId ?? ''))
  const at = useFormFields()
  const scan = () => {
    useScannerStore.getState().setOnScanSuccess((codigoBarras) => change({ codigoBarras }))
    navigate('BarcodeScanner')
  }
  return (
    <View style={[styles.general, isWide && styles.beside]}>
      <View style={isWide && styles.photo}>
        <PhotoArea
          title="Añadir Foto del Kit"
          hint="Sube una foto del combo desde tu cámara o galería."
          remove="Quitar foto"
          photo={form.imagenUri}
          onChange={readOnly ? undefined : (imagenUri) => change({ imagenUri })}
        />
      </View>
      <Card title="Datos Generales" padded style={isWide && styles.grow}>
        <View style={styles.fields}>
          <TextField
            {...at('nombre')}
            label="Nombre del Kit"
            required
            placeholder="Ej. Combo Escolar Mochila + Cuadernos"
            value={form.nombre}
            onChangeText={(nombre) => change({ nombre })}
            editable={!readOnly}
          />
          <ClassificationField
            {...at('categoriaId')}
            kind="categorias"
            required
            placeholder="Selecciona una categoría..."
            records={categorias}
            value={form.categoriaId || null}
            onChange={(categoriaId) => change({ categoriaId: categoriaId ?? '' })}
            readOnly={readOnly}
          />
          <TextField
            label="Código de Barras"
            placeholder="Código de barras o SKU"
            value={form.codigoBarras}
            onChangeText={(codigoBarras) => change({ codigoBarras })}
            editable={!readOnly}
            autoCapitalize="none"
            autoCorrect={false}
            action={readOnly ? undefined : { icon: 'barcode-scan', label: 'Escanear código', onPress: scan }}
          />
        </View>
      </Card>
    </View>
  )
}

const styles = StyleSheet.create({
  general: { gap: space.m },
  beside: { flexDirection: 'row', gap: space.l },
  photo: { width: 264 },
  grow: { flex: 1 },
  fields: { gap: space.l },
})
