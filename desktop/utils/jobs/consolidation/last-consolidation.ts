import { dirname, join } from 'node:path';
import { readIfPresent } from '#base/files/json-file.js';
import { writeFileAtomic } from '#base/files/write-atomic.js';
import type { ConsolidationSummary } from '#shared/memory/consolidation.js';
import { type JsonRecord, recordOf } from '#shared/values/unknown-values.js';

/** What the last run of any profile has done. */
export function createLastConsolidation({ debugLogPath }: { debugLogPath: string }) {
  const path = join(dirname(debugLogPath), 'last-consolidation-summary.json');
  return {
    save: (summary: ConsolidationSummary) => writeFileAtomic(path, JSON.stringify(summary, null, 2)),
    async read(): Promise<JsonRecord | null> {
      const text = await readIfPresent(path);
      return text === null ? null : recordOf(JSON.parse(text));
    },
  };
}
