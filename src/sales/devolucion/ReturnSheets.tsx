import { GoodsQuestion } from '../../cart/GoodsQuestion'
import { ScanNotices } from '../../cart/ScanNotices'
import { SearchSheet } from '../../cart/SearchSheet'
import { SelectVariantModal } from '../../products/variants/SelectVariantModal'
import { useWorkplace } from '../../session/business/workplace'
import { SoldLinesSheet } from './SoldLinesSheet'
import type { DevolucionLogic } from './useDevolucionLogic'
import type { ReturnSearch, SearchMode } from './useReturnSearch'

const WORDS: Record<SearchMode, { title: string; placeholder: string }> = {
  return: { title: 'Productos a Devolver', placeholder: 'Buscar producto a devolver...' },
  exchange: { title: 'Artículos a Entregar', placeholder: 'Buscar producto para cambio físico...' },
}

interface ReturnSheetsProps {
  devolucion: DevolucionLogic
  goods: ReturnSearch
}

/** All sheets that open over a return: the search, the question for a variant, and the sales that a product may come from. */
export function ReturnSheets({ devolucion, goods }: ReturnSheetsProps) {
  const { tiendaId } = useWorkplace()!
  const { mode, close, search, returned, setReturned, parent, setParent, scanned } = goods
  return (
    <>
      <SearchSheet
        visible={!!mode}
        onClose={close}
        tiendaId={tiendaId}
        text={search}
        onChangeText={goods.setSearch}
        onCode={scanned.scan}
        returned={mode === 'return'}
        notice={<ScanNotices scanned={scanned} inSheet />}
        onPick={mode === 'exchange' ? goods.add : goods.pickReturned}
        {...WORDS[mode ?? 'return']}
      />
      <SelectVariantModal
        visible={!!parent}
        parentProduct={parent}
        activeStoreId={tiendaId}
        searchQuery={search}
        onSelectVariant={setReturned}
        onSelectAllVariants={false}
        onClose={() => setParent(undefined)}
      />
      <GoodsQuestion {...goods} tiendaId={tiendaId} addProduct={devolucion.addExchangeItem} />
      {returned && (
        <SoldLinesSheet
          product={returned}
          tiendaId={tiendaId}
          onClosed={() => setReturned(undefined)}
          onAdd={async (line, quantity) => {
            await devolucion.addReturnItem(returned, line, quantity)
            close()
          }}
        />
      )}
    </>
  )
}
