import { showAlert } from '../../ui'
import { useSheetRoute } from '../../ui/navigation'
import { useAuthStore } from '../business/useAuthStore'
import { openBusiness } from '../business/workplace'
import { isPictureInRecord } from '../files/uploadFile'
import { useRecordForm } from '../records/useRecordForm'
import { queryTienda } from './tiendasQueries'
import { createTienda, type TiendaDetails, updateTienda } from './tiendasService'

const blank: TiendaDetails = { nombre: '', telefono: '', direccion: '', foto_uri: null }

/** The form of a new store, or of the one with an id. */
export const useTiendaForm = (tiendaId: string | undefined) =>
  useRecordForm({
    sheet: useSheetRoute(),
    record: tiendaId ? queryTienda(tiendaId) : undefined,
    blank,
    isComplete: ({ nombre }) => nombre.trim() !== '',
    create: createTienda,
    update: ({ id, foto_uri }, changes) =>
      // A photo that has not reached the cloud yet gets another try.
      updateTienda(id, { ...(isPictureInRecord(foto_uri) && { foto_uri }), ...changes }),
    onSaved: (_, isNew) => {
      const { user } = useAuthStore.getState()
      // Lists show only stores that the user may enter: without an assignment he would miss it, and create it twice.
      if (isNew && user?.uid !== openBusiness())
        void showAlert('Sucursal creada', 'El dueño puede darte acceso.')
    },
    rights: { create: 'sucursales_crear', edit: 'sucursales_editar' },
    failure: 'No se pudo guardar la sucursal.',
  })
