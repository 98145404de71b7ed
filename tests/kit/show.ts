// Serves the kit's page for looking at; it reloads as the components change.
import { createServer } from 'vite'
import { kitConfig } from './kit-page'

const server = await (await createServer(kitConfig())).listen()
console.log(`${server.resolvedUrls?.local[0]}  (try ?theme=dark, ?language=de, ?language=ja, ?list)`)
