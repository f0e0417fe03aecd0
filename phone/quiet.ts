export type Module = Record<string, unknown>

/** A native module whose functions do nothing, except the given ones. */
export const quiet = (own: Module = {}, answer: (name: string) => unknown = () => undefined): Module =>
  new Proxy(own, {
    get: (target, name) => {
      if (typeof name !== 'string' || name in target || ['then', 'toJSON', '$$typeof'].includes(name)) {
        return target[name as string]
      }
      return () => answer(name)
    },
    has: () => true,
  })
