import { TiendasScreen } from '../session/tiendas/TiendasScreen'
import { whatIsLeft } from './whatIsLeft'

/** The stores of the business. Whoever closes one reads what is left there. */
export const SucursalesScreen = () => <TiendasScreen whatIsLeft={whatIsLeft} />
