import { useLive } from '../../database'
import { useRecordForm } from '../../session/records/useRecordForm'
import { Card, FormSheet, Notice, Rows, Section, SwitchRow, showAlert, TextField } from '../../ui'
import { useSheet } from '../../ui/navigation'
import { CLASS_TEXTS, type ClassName } from './classes'
import { type ClassRow, queryCategoriesOf, queryClass } from './classQueries'
import { type ClassDetails, createClass, updateClass } from './classService'

interface ClassSheetProps {
  name: ClassName
  /** The row to edit; without it a new one is made. */
  id?: string
  /** All categories, for subcategories and brands. */
  categorias: ClassRow[]
  onClosed: () => void
}

const blank: ClassDetails = { nombre: '', ticks: {} }

/** Creates or renames a category, subcategory or brand, and says which categories the latter two belong to. */
export function ClassSheet({ name, id, categorias, onClosed }: ClassSheetProps) {
  const texts = CLASS_TEXTS[name]
  const links = useLive(id && name !== 'categorias' ? queryCategoriesOf(name, id) : undefined)
  const { form, fields, change } = useRecordForm({
    sheet: useSheet(onClosed),
    record: id ? queryClass(name, id) : undefined,
    blank,
    toFields: ({ nombre }) => ({ nombre }),
    isComplete: ({ nombre }) => nombre.trim() !== '',
    create: (details) => createClass(name, details),
    update: (row, changes) => updateClass(name, row.id, changes),
    onSaved: (_, isNew) => void showAlert('Éxito', isNew ? texts.created : texts.updated),
    failure: 'No se pudo guardar.',
  })
  const areLinksKnown = !id || !!links.data
  const isLinked = (categoriaId: string) =>
    fields.ticks[categoriaId] ?? !!links.data?.some((link) => link.categoriaId === categoriaId)
  return (
    <FormSheet
      form={form}
      icon={texts.icon}
      title={id ? texts.edit : texts.create}
      action={id ? 'Guardar' : 'Crear'}
      missing={{ title: 'Ya no está en tu catálogo', icon: texts.icon }}
    >
      <TextField
        label={texts.label}
        required
        placeholder={texts.placeholder}
        value={fields.nombre}
        onChangeText={(nombre) => change({ nombre })}
        autoFocus={!id}
      />
      {name !== 'categorias' && categorias.length > 0 && (
        <>
          <Section>CATEGORÍAS PRINCIPALES</Section>
          {links.error ? (
            <Notice color="orangeWarning">No se pudieron leer sus categorías: se quedan como están.</Notice>
          ) : (
            <Card>
              <Rows inset={16}>
                {categorias.map((categoria) => (
                  <SwitchRow
                    key={categoria.id}
                    label={categoria.nombre}
                    value={isLinked(categoria.id)}
                    // A tick set before the links are here could mean the opposite of what it shows.
                    disabled={!areLinksKnown}
                    onValueChange={(value) => change({ ticks: { ...fields.ticks, [categoria.id]: value } })}
                  />
                ))}
              </Rows>
            </Card>
          )}
        </>
      )}
    </FormSheet>
  )
}
