import { useNavigation } from '@react-navigation/native'
import { type ReactNode, useState } from 'react'
import { useReadOnce } from '../database/live/useReadOnce'
import { Allowed } from '../session/business/Allowed'
import { UnreadPage } from '../ui'
import type { EditorKind } from './editorKind'
import { ScanQueue } from './scanQueue'

interface DocumentScreenProps<Stored> {
  kind: EditorKind
  /** The document to edit. Without it the page makes a new one. */
  movimientoId: string | undefined
  /** Gives nothing when the document was deleted. */
  read: (movimientoId: string) => Promise<Stored | undefined>
  /** Draws the editor. `onNew` begins the next document. */
  children: (stored: Stored | undefined, onNew: () => void) => ReactNode
}

/** The page of a document's editor. It checks the user's rights, and reads the stored document. */
export function DocumentScreen<Stored>({ kind, movimientoId, read, children }: DocumentScreenProps<Stored>) {
  const { rights, one, many, newTitle, editTitle } = kind
  const navigation = useNavigation<{ setParams: (params: { movimientoId?: string }) => void }>()
  const [count, setCount] = useState(0)
  const startAnew = () => {
    navigation.setParams({ movimientoId: undefined })
    setCount(count + 1)
  }
  return (
    <ScanQueue>
      <Allowed
        key={`${movimientoId} ${count}`}
        anyOf={[movimientoId ? rights.edit : rights.create]}
        title={movimientoId ? editTitle : newTitle}
        text={`No tienes permisos para ${movimientoId ? 'editar' : 'crear'} ${many}.`}
        inStore
      >
        {movimientoId ? (
          <Reading title={editTitle} one={one} read={() => read(movimientoId)}>
            {(stored) => children(stored, startAnew)}
          </Reading>
        ) : (
          children(undefined, startAnew)
        )}
      </Allowed>
    </ScanQueue>
  )
}

interface ReadingProps<Stored> {
  title: string
  one: string
  read: () => Promise<Stored | undefined>
  children: (stored: Stored) => ReactNode
}

function Reading<Stored>({ title, one, read, children }: ReadingProps<Stored>) {
  const { data, error, retry } = useReadOnce('', async () => (await read()) ?? null)
  if (data) return children(data)
  return (
    <UnreadPage
      title={title}
      missing={data === null && { icon: 'file-remove-outline', title: `No se encontró la ${one}` }}
      error={error}
      onRetry={retry}
      loading={`Cargando ${one}...`}
    />
  )
}
