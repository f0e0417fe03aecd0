// The hooks that screens are built on, from one place.

export { useClienteFormLogic } from '../customers/clientes/useClienteFormLogic'
export { useClientesLogic } from '../customers/clientes/useClientesLogic'
export { useAddAbonoLogic } from '../customers/planes/useAddAbonoLogic'
export { usePlanesDePagoDetalleLogic } from '../customers/planes/usePlanesDePagoDetalleLogic'
export { usePlanesDePagoLogic } from '../customers/planes/usePlanesDePagoLogic'
export { useProveedoresLogic } from '../customers/proveedores/useProveedoresLogic'
export { useProveedorFormLogic } from '../customers/proveedores/useProveedorFormLogic'
export { useProductStock } from '../database/stock/useProductStock'
export {
  useAdministrarCategoriasLogic,
  useMarcasLogic,
  useSubcategoriasLogic,
} from '../inventory/clasificacion/useClassLogic'
export { useInventarioLogic } from '../inventory/inventario/useInventarioLogic'
export { useAddProductModalLogic } from '../inventory/useAddProductModalLogic'
export { useConfiguracionItemsLogic } from '../inventory/useConfiguracionItemsLogic'
export { useBienvenidaLogic } from '../onboarding/bienvenida/useBienvenidaLogic'
export { usePermissions } from '../session/business/permissions'
export { useEmpresaLogic } from '../settings/empresa/useEmpresaLogic'
export { useImportDataLogic } from '../settings/useImportDataLogic'
export { useConfiguracionTallerLogic } from '../workshop/configuracion/useConfiguracionTallerLogic'
export { useTallerLogic } from '../workshop/lista/useTallerLogic'
export { useDetalleTallerLogic } from '../workshop/orden/useDetalleTallerLogic'
export { useNuevoReciboTallerLogic } from '../workshop/recepcion/useNuevoReciboTallerLogic'
export { useVersionCheck } from './updates/useVersionCheck'
export { compareVersions } from './updates/versions'
