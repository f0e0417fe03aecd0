import { drawerMenu, sidebarMenu, visibleEntries } from './menu'

const routes = [...drawerMenu, ...sidebarMenu].map(({ route }) => route)
const grant = (...names: string[]) =>
  new Proxy({}, { get: (_, name) => names.includes(String(name)) }) as never
const open = (menu: typeof drawerMenu, permissions: never, isTallerActive = false) =>
  visibleEntries(menu, { permissions, isTallerActive, routes }).map(({ route }) => route)

it('lists what the profile allows', () => {
  expect(open(drawerMenu, grant())).toEqual(['Dashboard', 'Caja', 'Promociones', 'Configuracion'])
  expect(open(drawerMenu, grant('comprobaciones_ver'))).toContain('Documentos')
  expect(open(sidebarMenu, grant('ventas_crear'))).toContain('VentaPOS')
})

it('lists the workshop only for those who run one, and no page that the app does not have', () => {
  expect(open(drawerMenu, grant(), true)).toContain('Taller')
  const known = { permissions: grant('gastos_ver'), isTallerActive: true, routes: ['Dashboard'] }
  expect(visibleEntries(drawerMenu, known)).toHaveLength(1)
})
