import { type ComponentProps, useState } from 'react'
import { usePermissions } from '../../../session/business/permissions'
import { SelectField, TextField } from '../../../ui'
import { addClassification, type Classification } from '../classification'
import { QuickCreateDialog } from './QuickCreateDialog'

const TEXTS = {
  categorias: { label: 'Categoría', none: '-- Seleccione una Categoría --', create: 'Nueva Categoría' },
  tipos: {
    label: 'Subcategoría',
    none: '-- Seleccione una Subcategoría --',
    create: 'Nueva Subcategoría',
  },
  marcas: { label: 'Marca', none: '-- Seleccione una Marca --', create: 'Nueva Marca' },
  proveedores: { label: 'Proveedor', none: '-- Seleccione un Proveedor --', create: 'Nuevo Proveedor' },
}

const CREATE_NEW = 'CREATE_NEW'

interface ClassificationFieldProps extends Pick<ComponentProps<typeof SelectField>, 'ref' | 'error'> {
  kind: Classification
  records: { id: string; nombre: string }[] | undefined
  value: string | null
  onChange: (id: string | null) => void
  readOnly: boolean
  /** The chosen category, for what belongs to one. */
  categoriaId?: string | null
  required?: boolean
  /** While none is chosen. */
  placeholder?: string
}

/** What an item is sorted by. A missing category, brand or supplier can be made on the spot. */
export function ClassificationField(props: ClassificationFieldProps) {
  const { kind, records = [], value, onChange, readOnly, categoriaId, required, ref, error } = props
  const { proveedores_crear } = usePermissions()
  const [isCreating, setCreating] = useState(false)
  const { label, create } = TEXTS[kind]
  const none = props.placeholder ?? TEXTS[kind].none
  if (readOnly) {
    const chosen = records.find(({ id }) => id === value)
    const missing = value && !props.records ? '...' : 'Sin asignar'
    return <TextField label={label} value={chosen?.nombre ?? missing} editable={false} />
  }
  const canCreate = kind !== 'proveedores' || proveedores_crear
  return (
    <>
      <SelectField<string | null>
        ref={ref}
        error={error}
        label={label}
        required={required}
        placeholder={none}
        hint={categoriaId === null ? 'Elige primero una categoría.' : undefined}
        disabled={categoriaId === null}
        options={[
          { value: null, label: none },
          ...(canCreate ? [{ value: CREATE_NEW, label: `+ ${create}...` }] : []),
          ...records.map(({ id, nombre }) => ({ value: id, label: nombre })),
        ]}
        value={value ?? undefined}
        onChange={(id) => (id === CREATE_NEW ? setCreating(true) : onChange(id))}
      />
      {isCreating && (
        <QuickCreateDialog
          title={create}
          onClose={() => setCreating(false)}
          create={async (name) => onChange(await addClassification(kind, name, categoriaId ?? null))}
        />
      )}
    </>
  )
}
