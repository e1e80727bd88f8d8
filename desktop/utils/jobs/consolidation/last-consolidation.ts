import { dirname, join } from 'node:path';
import { readIfPresent } from '#base/files/json-file.js';
import { parseJson } from '#base/files/parse-json.js';
import { writeFileAtomic } from '#base/files/write-atomic.js';
import type { RouteContext } from '#desktop/server/route-context.js';
import type { ConsolidationSummary } from '#shared/memory/consolidation.js';
import { isRecord, type JsonRecord, listOf, recordOf } from '#shared/values/unknown-values.js';
import { createOwnRecords, type ProfileMark } from '../../system/profiles/own-records.js';

type LastRun = JsonRecord & ProfileMark;

/** What the last run of this profile has done. The file tells of the latest run, and in `others` of other profiles' last ones. */
export function createLastConsolidation({
  debugLogPath,
  ...profile
}: Pick<RouteContext, 'debugLogPath' | 'activeProfileId' | 'KESTRELBAY_ROOT'>) {
  const path = join(dirname(debugLogPath), 'last-consolidation-summary.json');
  const { mark, isOwn, pickOwn } = createOwnRecords(profile);

  async function readAll(): Promise<LastRun[]> {
    const text = await readIfPresent(path);
    if (text === null) return [];
    const { others, ...latest } = recordOf(parseJson(text));
    return [latest, ...listOf(others).filter(isRecord)];
  }

  return {
    async save(summary: ConsolidationSummary): Promise<void> {
      // A damaged file is replaced.
      const others = (await readAll().catch(() => [])).filter((run) => !isOwn(run));
      await writeFileAtomic(path, JSON.stringify({ ...mark(summary), others }, null, 2));
    },
    async read(): Promise<JsonRecord | null> {
      return pickOwn(await readAll())[0] ?? null;
    },
  };
}
