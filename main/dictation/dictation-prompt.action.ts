import { DB, inTransaction } from '@main/core/database/db'
import { cachePrepare, notDeleted } from '@main/core/database/query-helpers'
import { dictationPrompt } from '@main/core/database/schema/dictation'
import type { DictationPrompt, NewDictationPrompt } from '@shared/ai/records'
import { desc, eq, getTableName, sql } from 'drizzle-orm'

const statements = cachePrepare(() => ({
  all: DB.select()
    .from(dictationPrompt)
    .where(notDeleted(dictationPrompt))
    .orderBy(desc(dictationPrompt.createdAt), dictationPrompt.id)
    .prepare(),
}))

const fieldsOf = ({ name, content, isInput }: Partial<NewDictationPrompt>) => ({ name, content, isInput })

/** SQLite remembers the highest id of a table, also when its rows have gone. */
function isUnused(): boolean {
  return !DB.get(sql`select 1 from sqlite_sequence where name = ${getTableName(dictationPrompt)} and seq > 0`)
}

function insertAll(prompts: NewDictationPrompt[]): void {
  const createdAt = new Date().toISOString()
  for (const { name, ...fields } of prompts) {
    DB.insert(dictationPrompt)
      .values({ ...fieldsOf(fields), name, createdAt })
      .run()
  }
}

/** What an AI service is asked to make of a dictated text. */
export class DictationPromptAction {
  /** The newest first. Prompts of one reset share their time and keep the order of its list. */
  async getAll(): Promise<DictationPrompt[]> {
    return statements().all.all()
  }

  async addOne({ name, ...fields }: NewDictationPrompt): Promise<DictationPrompt> {
    return DB.insert(dictationPrompt)
      .values({ ...fieldsOf(fields), name })
      .returning()
      .get()
  }

  async update(id: number, fields: Partial<NewDictationPrompt>): Promise<DictationPrompt | undefined> {
    return DB.update(dictationPrompt).set(fieldsOf(fields)).where(eq(dictationPrompt.id, id)).returning().all()[0]
  }

  async removeOne(id: number): Promise<void> {
    DB.update(dictationPrompt).set({ deleted: true }).where(eq(dictationPrompt.id, id)).run()
  }

  /** The ids begin anew, so that the first prompt stands for text that is typed as spoken again. */
  async resetDefaultPrompts(prompts: NewDictationPrompt[]): Promise<DictationPrompt[]> {
    inTransaction(() => {
      DB.delete(dictationPrompt).run()
      DB.run(sql`delete from sqlite_sequence where name = ${getTableName(dictationPrompt)}`)
      insertAll(prompts)
    })
    return this.getAll()
  }

  /**
   * Only for a table that never held a prompt. The first one, with id 1, stands for text that is typed as spoken, and
   * a prompt of the user's own must not take its place.
   */
  async addFirstPrompts(prompts: NewDictationPrompt[]): Promise<DictationPrompt[]> {
    inTransaction(() => {
      if (isUnused()) insertAll(prompts)
    })
    return this.getAll()
  }
}

export const dictationPromptAction = new DictationPromptAction()
