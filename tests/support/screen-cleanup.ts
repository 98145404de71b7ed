import { cleanup, configure } from '@testing-library/react'
import { afterEach } from 'vitest'

afterEach(cleanup)

// As wide as `expect.poll` in vitest.config.ts.
configure({ asyncUtilTimeout: 30_000 })

// Unlike a browser, happy-dom reports a cancelled animation as an unhandled rejection.
Reflect.deleteProperty(Element.prototype, 'animate')
