/*
 * Stores the prompts in one table and gives them back in a fixed order. Single prompts are only
 * marked as deleted, and getAll leaves the marked ones out, while a reset empties the table and
 * fills it again.
 */
import { DB, inTransaction } from '@main/core/database/db'
import { cachePrepare, notDeleted } from '@main/core/database/query-helpers'
import { aiPrompt } from '@main/core/database/schema/ai'
import type { AiPrompt, NewAiPrompt } from '@shared/ai/records'
import { desc, eq } from 'drizzle-orm'

/**
 * The id decides between equal times: b, a, c inserted with one time come back as b, a, c.
 */
const statements = cachePrepare(() => ({
  all: DB.select().from(aiPrompt).where(notDeleted(aiPrompt)).orderBy(desc(aiPrompt.createdAt), aiPrompt.id).prepare(),
}))

/**
 * Picks the known columns and drops anything else in the input. Drizzle skips undefined values, so
 * a partial update leaves the other columns alone.
 */
const fieldsOf = ({ name, content, category, isCommonUse }: Partial<NewAiPrompt>) => ({
  name,
  content,
  category,
  isCommonUse,
})

/** The ready questions that a chat offers. */
export class AiPromptAction {
  /** The newest first. Prompts of one reset share their time and keep the order of its list. */
  async getAll(): Promise<AiPrompt[]> {
    return statements().all.all()
  }

  async addOne({ name, ...fields }: NewAiPrompt): Promise<AiPrompt> {
    return DB.insert(aiPrompt)
      .values({ ...fieldsOf(fields), name })
      .returning()
      .get()
  }

  async update(id: number, fields: Partial<NewAiPrompt>): Promise<AiPrompt | undefined> {
    return DB.update(aiPrompt).set(fieldsOf(fields)).where(eq(aiPrompt.id, id)).returning().all()[0]
  }

  async removeOne(id: number): Promise<void> {
    DB.update(aiPrompt).set({ deleted: true }).where(eq(aiPrompt.id, id)).run()
  }

  /**
   * The transaction brings the old prompts back if an insert fails. The delete has no condition,
   * so rows marked as deleted go too.
   */
  async resetDefaultPrompts(prompts: NewAiPrompt[]): Promise<AiPrompt[]> {
    const createdAt = new Date().toISOString()
    inTransaction(() => {
      DB.delete(aiPrompt).run()
      for (const { name, ...fields } of prompts) {
        DB.insert(aiPrompt)
          .values({ ...fieldsOf(fields), name, createdAt })
          .run()
      }
    })
    return this.getAll()
  }
}

export const aiPromptAction = new AiPromptAction()
