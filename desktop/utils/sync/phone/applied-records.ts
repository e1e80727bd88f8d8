import { join } from 'node:path';
import { readIfPresent } from '../../../../src/backend/base/files/json-file.js';
import { appendJsonLines, parseJsonLines } from '../../../../src/backend/base/files/json-lines.js';
import { createWorkSlices } from '../../../../src/backend/base/processes/work-slices.js';
import { isRecord } from '../../../../src/shared/unknown-values.js';

/** The phone's own id of something that has arrived, and of a note also which page holds it and what it said. */
type AppliedRecord = { domain: string; id: string; pageId?: string; textHash?: string };

export type AppliedRecords = Awaited<ReturnType<ReturnType<typeof openAppliedRecords>>>;

/**
 * What phones have ever sent. It is never cut: a phone that comes back from a backup sends all it has once more, and what
 * the user has deleted here since must not return. What a crash keeps from being noted is found in its store.
 */
export function openAppliedRecords(profileRoot: string) {
  const path = join(profileRoot, 'sync', 'applied-records.jsonl');
  let known: Map<string, AppliedRecord> | undefined;

  /** `newestIds` are those of the state file, should this one have lost some. */
  return async function readApplied(newestIds: readonly string[]) {
    const records = known ?? (await readRecords(path));
    known = records;
    const otherIds = new Set(newestIds);

    async function remember(added: AppliedRecord[]): Promise<void> {
      if (added.length === 0) return;
      await appendJsonLines(path, added);
      for (const record of added) records.set(keyOf(record), record);
    }

    return {
      has: (domain: string, id: string) => records.has(keyOf({ domain, id })) || otherIds.has(id),
      get: (domain: string, id: string) => records.get(keyOf({ domain, id })),
      remember,
    };
  };
}

async function readRecords(path: string): Promise<Map<string, AppliedRecord>> {
  const records = new Map<string, AppliedRecord>();
  const slices = createWorkSlices();
  for (const line of ((await readIfPresent(path)) ?? '').split('\n')) {
    if (slices.isOver()) await slices.next();
    for (const value of parseJsonLines(line)) {
      // Only `remember` writes the file.
      if (isRecord(value)) records.set(keyOf(value as AppliedRecord), value as AppliedRecord);
    }
  }
  return records;
}

function keyOf({ domain, id }: Pick<AppliedRecord, 'domain' | 'id'>): string {
  return `${domain}/${id}`;
}
