import { Fragment, type ReactNode } from 'react'
import { Allowed } from '../../session/business/Allowed'
import { useWorkplace } from '../../session/business/workplace'

/**
 * A page for those who may see reports. All of them are about the active store: inside there is one, and another one
 * opens the page anew.
 */
export const Informe = ({ title, children }: { title: string; children: ReactNode }) => (
  <Allowed
    anyOf={['informes_ver']}
    inStore
    title={title}
    icon="lock-outline"
    text="No tienes permisos suficientes en tu perfil para ver los informes y reportes."
  >
    <Fragment key={useWorkplace()?.tiendaId}>{children}</Fragment>
  </Allowed>
)
