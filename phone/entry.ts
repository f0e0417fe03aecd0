import '../src/app/entry'
import { goBack, navigate, navigationRef } from '../src/ui/navigation'

const app = { navigate, goBack, navigationRef }
export type App = typeof app

Object.assign(globalThis, { app })
