import { drawerMenu, sidebarMenu, visibleEntries } from './menu'

const grant = (...names: string[]) =>
  new Proxy({}, { get: (_, name) => names.includes(String(name)) }) as never
const open = (menu: typeof drawerMenu, permissions: never, isTallerActive = false) =>
  visibleEntries(menu, { permissions, isTallerActive }).map(({ route }) => route)

it('lists what the profile allows, and the workshop for those who run one', () => {
  expect(open(drawerMenu, grant())).toEqual(['Dashboard', 'Caja', 'Promociones', 'Configuracion'])
  expect(open(drawerMenu, grant('comprobaciones_ver'))).toContain('Documentos')
  expect(open(sidebarMenu, grant('ventas_crear'))).toContain('VentaPOS')
  expect(open(drawerMenu, grant(), true)).toContain('Taller')
})
