import { join } from 'node:path';
import { readIfPresent } from '#base/files/json-file.js';
import { appendJsonLines, parseJsonLines } from '#base/files/json-lines.js';
import { createWorkSlices } from '#base/processes/work-slices.js';
import { isRecord } from '#shared/values/unknown-values.js';
import type { NoteVersion } from './note-versions.js';

/** The phone's own id of something that has arrived, with what it said, and the page that holds it. */
export type AppliedRecord = {
  domain: string;
  id: string;
  /** By which a list here holds it, where the phone's own id stands for what came first. */
  listedId?: string;
} & Partial<NoteVersion>;

/** What a phone sends now. */
type Arrival = Pick<NoteVersion, 'deviceId' | 'textHash'>;

export type AppliedRecords = Awaited<ReturnType<ReturnType<typeof openAppliedRecords>>>;

/**
 * What phones have ever sent. It is never cut: a phone that comes back from a backup sends all it has once more, and what
 * the user has deleted here since must not return. What a crash keeps from being noted is found in its store.
 */
export function openAppliedRecords(profileRoot: string) {
  const path = join(profileRoot, 'sync', 'applied-records.jsonl');
  let known: ReturnType<typeof createRecordMap> | undefined;

  /** `newestIds` are those of the state file, should this one have lost some. */
  return async function readApplied(newestIds: readonly string[] = []) {
    known ??= await readRecords(path);
    const records = known;
    // That list does not tell a note from a to-do of the same id, so it speaks only for what is missing here.
    const lostIds = new Set(newestIds.filter((id) => !records.ids.has(id)));

    async function remember(added: AppliedRecord[]): Promise<void> {
      if (added.length === 0) return;
      await appendJsonLines(path, added);
      for (const record of added) records.add(record);
    }

    return {
      has: (domain: string, id: string) => records.list(domain, id).length > 0 || lostIds.has(id),
      /**
       * This very record, if it has arrived before. Two phones may give the same id to different things, but one that was
       * paired once more has another name and sends the same again. Older lines do not tell what they stand for:
       * `isStored` then compares with what is here, and answers true where that is deleted.
       */
      async findArrived(
        domain: string,
        id: string,
        { deviceId, textHash }: Arrival,
        isStored: (older: AppliedRecord) => boolean | Promise<boolean>,
      ): Promise<AppliedRecord | undefined> {
        const sent = records.list(domain, id);
        const known =
          sent.find((record) => record.deviceId === deviceId) ??
          sent.find((record) => record.textHash === textHash);
        if (known) return known;
        const older =
          sent.find((record) => !record.deviceId) ?? (lostIds.has(id) ? { domain, id } : undefined);
        return older && (await isStored(older)) ? older : undefined;
      },
      /** What this phone has sent by the id, the newest of it. */
      findOwn: (domain: string, id: string, deviceId: string) =>
        records.list(domain, id).findLast((record) => record.deviceId === deviceId),
      /** What phones had of a note, oldest first. */
      listVersions: (id: string): readonly Partial<NoteVersion>[] => records.list('notebook', id),
      /** Whether something that has arrived is known to lie on this page. */
      hasPage: (pageId: string) => records.pageIds.has(pageId),
      remember,
    };
  };
}

/** For what another phone has sent something else by the same id. */
export function idOnDesktop(id: string, deviceId: string): string {
  return `${id}-${deviceId}`;
}

async function readRecords(path: string) {
  const records = createRecordMap();
  const slices = createWorkSlices();
  for (const line of ((await readIfPresent(path)) ?? '').split('\n')) {
    if (slices.isOver()) await slices.next();
    for (const value of parseJsonLines(line)) {
      // Only `remember` writes the file.
      if (isRecord(value)) records.add(value as AppliedRecord);
    }
  }
  return records;
}

function createRecordMap() {
  const byKey = new Map<string, AppliedRecord[]>();
  const ids = new Set<string>();
  const pageIds = new Set<string>();
  const keyOf = (domain: string, id: string) => `${domain}/${id}`;
  return {
    ids,
    pageIds,
    list: (domain: string, id: string): readonly AppliedRecord[] => byKey.get(keyOf(domain, id)) ?? [],
    add(record: AppliedRecord): void {
      const { domain, id, pageId } = record;
      const key = keyOf(domain, id);
      const others = byKey.get(key);
      if (others) others.push(record);
      else byKey.set(key, [record]);
      ids.add(id);
      if (pageId) pageIds.add(pageId);
    },
  };
}
