import { useIsFocused } from '@react-navigation/native'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import type { Producto, Servicio } from '../database/tables'
import { findAllByBarcode } from '../inventory/catalogue/barcodes'
import { pickByBarcode } from '../inventory/catalogue/pickByBarcode'
import { attempt } from '../ui'
import { useScans } from '../ui/scanning/useScans'
import { useScanQueue } from './scanQueue'
import type { AddOutcome } from './useAddToCart'

interface ScannedGoodsOptions {
  addIfPossible: (item: Producto | Servicio) => Promise<AddOutcome>
  /** A question is open, or the document is being saved: the next code has to wait. */
  isBusy: boolean
  /** The document is saved: a scan begins the next one. */
  isDone?: boolean
  onNew?: () => void
  /** Goods come back to this store: it finds what was deleted since it was sold, too. */
  soldIn?: string
  /** The open question for a variant, if there is one: scanning one of them answers it. */
  variantQuestion?: { parentProduct: Producto; answer: (variant: Producto) => unknown }
  /** Name of the sheet or page that covers the cart, if one does. There `taken` tells what was added. */
  cover: string | undefined
}

/**
 * Adds scanned goods to a document, one code after the other. People look at the goods while they scan, so `problems` lists
 * what could not be added until somebody dismisses it; a dialog would hold up the scans behind it.
 */
export function useScannedGoods(options: ScannedGoodsOptions) {
  const { addIfPossible, isBusy, isDone, onNew, soldIn, variantQuestion, cover } = options
  const [codes, setCodes] = useScanQueue()
  const [problems, setProblems] = useState<readonly string[]>([])
  const [taken, setTaken] = useState({ nombre: '', count: 0, cover })
  const isTaking = useRef(false)
  const scan = (code: string) => setCodes((waiting) => [...waiting, code])
  useScans(useIsFocused(), scan)

  const take = useEffectEvent(async (code: string) => {
    isTaking.current = true
    await attempt('No se pudo agregar el artículo.', async () => {
      const item = await pickByBarcode(code, soldIn)
      const { refusal, isAdded }: AddOutcome =
        item === undefined
          ? { refusal: `Producto no encontrado: ${code}` }
          : item
            ? await addIfPossible(item)
            : {}
      if (refusal) setProblems((known) => [...known.filter((other) => other !== refusal), refusal])
      if (isAdded) {
        const { nombre } = item!
        setTaken((last) => {
          const isSame = last.nombre === nombre && last.cover === cover
          return { nombre, cover, count: isSame ? last.count + 1 : 1 }
        })
      }
    })
    isTaking.current = false
    setCodes(([, ...waiting]) => waiting)
  })

  /** Id of the product whose variants are asked for. */
  const parentId = variantQuestion?.parentProduct.id
  const openQuestion = useRef(parentId)
  const findAnswer = useEffectEvent(async (parentId: string) => {
    for (const code of codes) {
      const found = (await findAllByBarcode(code)).filter(
        (item): item is Producto => 'parentId' in item && item.parentId === parentId,
      )
      // Somebody may have tapped a variant meanwhile.
      if (found.length !== 1 || openQuestion.current !== parentId) continue
      openQuestion.current = undefined
      setCodes((waiting) => waiting.filter((_, index) => index !== waiting.indexOf(code)))
      variantQuestion?.answer(found[0]!)
      return
    }
  })
  useEffect(() => {
    openQuestion.current = parentId
    if (parentId && codes.length && !isTaking.current) void findAnswer(parentId)
  }, [codes, parentId])

  const begin = useEffectEvent(() => onNew?.())
  useEffect(() => {
    const [code] = codes
    if (code === undefined || isBusy || isTaking.current) return
    if (isDone) begin()
    else void take(code)
  }, [codes, isBusy, isDone])

  return {
    scan,
    /** Scanned goods are not in the document yet. */
    isWaiting: codes.length > 0,
    problems,
    forgetProblems: () => setProblems([]),
    /** The goods that were scanned last while the cart was covered: "2 × Taza de barro". */
    taken: cover && taken.count && taken.cover === cover ? `${taken.count} × ${taken.nombre}` : undefined,
  }
}
