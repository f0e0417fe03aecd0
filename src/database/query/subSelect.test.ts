import { db } from '../'
import { attributeOf, productos } from '../tables'
import { openShop, saveAttribute, saveProducto } from '../testing/testShop'
import { subSelect } from './subSelect'

it('compares with the row of the outer select, also where that reads one table only', async () => {
  await openShop('centro')
  await saveProducto('azul', { parentId: 'playera' })
  await saveProducto('playera')
  await saveAttribute('playera', 'stock_minimo', '5')
  const rows = await db
    .select({
      stockMinimo: attributeOf(productos.id, 'stock_minimo'),
      variants: subSelect<number>`select count(*) from productos v where v.parent_id = ${productos.id}`,
    })
    .from(productos)
    .orderBy(productos.id)
  expect(rows).toEqual([
    { stockMinimo: null, variants: 0 },
    { stockMinimo: '5', variants: 1 },
  ])
})
