import { cleanup } from '@testing-library/react'
import { afterEach } from 'vitest'

afterEach(cleanup)

// Unlike a browser, happy-dom reports a cancelled animation as an unhandled rejection.
Reflect.deleteProperty(Element.prototype, 'animate')
