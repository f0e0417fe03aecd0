import { isPictureInRecord } from '../../session/files/uploadFile'
import { type Photo, savePhoto, unsentPhoto } from '../saving/savePhoto'
import type { ItemForm, VariantEntry } from './itemForm'
import type { LoadedItem } from './loadItem'

/** New photos, by the form or the variant in it that they belong to. */
export type SentPhotos = ReadonlyMap<ItemForm | VariantEntry, Photo>

/** Sends the photos that were picked in a form, and those stored ones that could not be sent before. */
export async function sendPhotos(loaded: LoadedItem | undefined, form: ItemForm): Promise<SentPhotos> {
  const sent = new Map<ItemForm | VariantEntry, Photo>()
  let isReachable = true
  const send = async (place: ItemForm | VariantEntry, before?: string | null, stored?: Photo) => {
    if (!place.imagenUri) return
    const isPicked = place.imagenUri !== before
    const picture = isPicked ? place.imagenUri : stored && isReachable && (await unsentPhoto(stored))
    const photo = picture && (await savePhoto(picture))
    if (!photo) return
    const isKept = isPictureInRecord(photo.imagenUrl)
    if (isKept) isReachable = false
    if (isPicked || !isKept) sent.set(place, photo)
  }
  await send(form, loaded?.form.imagenUri, loaded?.item)
  for (const entry of form.variants) {
    const before = loaded?.form.variants.find(({ id }) => id && id === entry.id)
    await send(entry, before?.imagenUri, loaded?.children.get(entry.id ?? '')?.producto)
  }
  return sent
}
