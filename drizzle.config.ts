import { defineConfig } from 'drizzle-kit'

// After a change to the schema: `npx drizzle-kit generate --name what-changed`, and commit what it writes.
export default defineConfig({ dialect: 'sqlite', schema: './main/core/database/schema', out: './static/migrations' })
