import { parseArgs } from 'node:util'
import { startCloud } from './server'

const { LOCAL_CLOUD_PORT, LOCAL_CLOUD_FOLDER, LOCAL_CLOUD_PROJECT } = process.env

const { values } = parseArgs({
  options: {
    port: { type: 'string', default: LOCAL_CLOUD_PORT ?? '9199' },
    folder: { type: 'string', default: LOCAL_CLOUD_FOLDER ?? '.local-cloud' },
    project: { type: 'string', default: LOCAL_CLOUD_PROJECT ?? 'demo-quimbo' },
    app: { type: 'string' },
  },
})

startCloud({
  port: Number(values.port),
  folder: values.folder,
  projectId: values.project,
  app: values.app,
}).then(
  ({ url }) => console.log(`Local cloud: ${url} (mails: ${url}/mails)`),
  (error) => {
    console.error(
      error.code === 'EADDRINUSE'
        ? `Port ${values.port} is taken: is a local cloud running already? Choose another one with --port.`
        : error,
    )
    process.exit(1)
  },
)
