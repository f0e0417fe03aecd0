import type { Ubicacion } from '../../database/tables'
import { useRecordForm } from '../../session/records/useRecordForm'
import { FormSheet, showAlert, TextField } from '../../ui'
import { useSheet } from '../../ui/navigation'
import { createUbicacion, queryUbicacion, type UbicacionDetails, updateUbicacion } from './ubicacionesService'

interface UbicacionSheetProps {
  /** The location to edit; without it a new one is made. */
  id?: string
  /** Where a new one goes. */
  parent?: Ubicacion
  tiendaId: string | null
  onClosed: () => void
}

const blank: UbicacionDetails = { nombre: '', descripcion: '' }

export function UbicacionSheet({ id, parent, tiendaId, onClosed }: UbicacionSheetProps) {
  const { form, fields, change } = useRecordForm({
    sheet: useSheet(onClosed),
    record: id ? queryUbicacion(id) : undefined,
    blank,
    isComplete: ({ nombre }) => nombre.trim() !== '',
    create: (details) => createUbicacion(details, { parentId: parent?.id ?? null, tiendaId }),
    update: (row, changes) => updateUbicacion(row.id, changes),
    onSaved: (_, isNew) =>
      void showAlert('Éxito', `Ubicación ${isNew ? 'creada' : 'actualizada'} correctamente.`),
    failure: 'No se pudo guardar la ubicación.',
  })
  return (
    <FormSheet
      form={form}
      icon="map-marker-outline"
      title={id ? 'Editar Ubicación' : 'Nueva Ubicación'}
      subtitle={!id && parent ? `Dentro de: ${parent.nombre}` : undefined}
      action={id ? 'Guardar' : 'Crear'}
      missing={{ title: 'No se encontró la ubicación', icon: 'map-marker-off' }}
    >
      <TextField
        label="Nombre de la ubicación"
        required
        placeholder="Ej. Estante 1"
        value={fields.nombre}
        onChangeText={(nombre) => change({ nombre })}
        autoFocus
      />
      <TextField
        label="Descripción (opcional)"
        value={fields.descripcion}
        onChangeText={(descripcion) => change({ descripcion })}
        multiline
        numberOfLines={3}
      />
    </FormSheet>
  )
}
