import { DB } from '@main/core/database/db'
import { cachePrepare, notDeleted } from '@main/core/database/query-helpers'
import { aiService } from '@main/core/database/schema/ai'
import { KeyedLock } from '@main/core/keyed-lock'
import { OBS_LOGGER } from '@main/core/logger'
import { clipboard, secrets } from '@platform'
import type { AiServiceChanges, AiServiceRecord, NewAiService } from '@shared/ai/records'
import { AI_SERVICE_KINDS } from '@shared/ai/service-kinds'
import { I18nKey } from '@shared/i18n/keys'
import { and, desc, eq, sql } from 'drizzle-orm'
import { originOf, serviceKeys } from './service-keys'

type Row = typeof aiService.$inferSelect

const statements = cachePrepare(() => ({
  all: DB.select()
    .from(aiService)
    .where(notDeleted(aiService))
    .orderBy(desc(aiService.createdAt), desc(aiService.id))
    .prepare(),
  byId: DB.select()
    .from(aiService)
    .where(and(eq(aiService.id, sql.placeholder('id')), notDeleted(aiService)))
    .prepare(),
}))

const isKnown = ({ service }: Pick<Row, 'service'>) => Object.hasOwn(AI_SERVICE_KINDS, service)
const needsKey = ({ service }: Pick<Row, 'service'>) => AI_SERVICE_KINDS[service]?.hasApiKey === true

/** Pages learn that a service has a key, never the key. */
const toRecord = async ({ apiKey: _column, ...row }: Row): Promise<AiServiceRecord> => ({
  ...row,
  hasApiKey: await serviceKeys.has(row.id),
})

/** The text that an early release kept in the table: encrypted, or as it was typed. */
function readColumn(stored: string): string {
  try {
    return secrets.decryptString(Buffer.from(stored, 'base64'))
  } catch {
    return stored
  }
}

/** The AI services that the user has set up. */
export class AiServiceAction {
  private readonly lock = new KeyedLock()

  /** Without those that only another version knows. They stay stored. */
  async getAll(): Promise<AiServiceRecord[]> {
    const stored = statements().all.all()
    const rows = stored.filter(isKnown)
    if (rows.length < stored.length) {
      const context = { kinds: stored.filter((row) => !isKnown(row)).map(({ service }) => service) }
      OBS_LOGGER.warn({ event: 'ai.service.unknown-kind', message: 'Left out unknown AI services', context })
    }
    for (const row of rows) if (row.apiKey) await this.moveKeyOutOfTable(row)
    return Promise.all(rows.map(toRecord))
  }

  async addOne({ name, service, baseUrl, model, apiKey = '' }: NewAiService): Promise<AiServiceRecord> {
    if (!isKnown({ service })) throw new Error(`[DB_ACTION] Unknown AI service: ${service}`)
    const row = DB.insert(aiService).values({ name, service, baseUrl: baseUrl.trim(), model }).returning().get()
    await this.keepKeyOrUndo(row, apiKey)
    return toRecord(row)
  }

  /** A key stays with the place that it was typed for, so a new place needs a new key. */
  update(id: number, { name, baseUrl, model, apiKey }: AiServiceChanges): Promise<AiServiceRecord | undefined> {
    return this.lock.run(String(id), async () => {
      const row = statements().byId.get({ id })
      if (!row) return undefined
      const address = baseUrl?.trim() ?? row.baseUrl
      const isMoved = originOf(address) !== originOf(row.baseUrl)
      if (isMoved && needsKey(row) && apiKey === undefined) throw new Error(I18nKey.aiChat.failure.keyNeeded)
      if (apiKey !== undefined) await serviceKeys.store(id, apiKey, address)
      const changes = { name, model, baseUrl: address }
      return toRecord(DB.update(aiService).set(changes).where(eq(aiService.id, id)).returning().get())
    })
  }

  async removeOne(id: number): Promise<void> {
    DB.update(aiService).set({ deleted: true }).where(eq(aiService.id, id)).run()
    await serviceKeys.remove(id)
  }

  /** Fills the clipboard, so that the page need not see the key. Answers whether there is one. */
  async copyApiKey(id: number): Promise<boolean> {
    const key = await serviceKeys.read(id)
    if (key) await clipboard.writeText(key)
    return Boolean(key)
  }

  private async keepKeyOrUndo(row: Row, apiKey: string): Promise<void> {
    try {
      if (apiKey.trim()) await serviceKeys.store(row.id, apiKey, row.baseUrl)
    } catch (error) {
      DB.delete(aiService).where(eq(aiService.id, row.id)).run()
      throw error
    }
  }

  private async moveKeyOutOfTable(row: Row): Promise<void> {
    if (!(await serviceKeys.has(row.id))) await serviceKeys.store(row.id, readColumn(row.apiKey), row.baseUrl)
    DB.update(aiService)
      .set({ apiKey: '', updatedAt: sql`${aiService.updatedAt}` })
      .where(eq(aiService.id, row.id))
      .run()
  }
}

export const aiServiceAction = new AiServiceAction()

/** For the relay. A removed service answers nobody. */
export const readServiceRow = (id: number) => statements().byId.get({ id })
