import { createWorkQueue } from '#base/files/work-queue.js';
import { createWorkSlices } from '#base/processes/work-slices.js';
import type { SyncDevice } from '#desktop/settings/settings-values.js';
import { errorMessage, isRecord, type JsonRecord } from '#shared/values/unknown-values.js';
import type { AppliedRecords } from '../applied-records.js';
import type { Sender } from '../note-versions.js';

/** A record that can never succeed. The phone is told, and does not send it again. */
export type SyncConflict = { domain: string; id?: string; op?: unknown; reason: string } & JsonRecord;

/** What the phone sends of one kind. */
export type PhoneRecords = {
  records: JsonRecord[];
  device: SyncDevice;
  applied: AppliedRecords;
  conflicts: SyncConflict[];
  sender: Sender;
};

/** What the phone is told of one kind. Without its store every record counts as a failure, and comes again. */
export type Counters =
  | { written: number; failures: number }
  | { applied: number; failures: number }
  | { skipped: true; reason: string };

export type Applier = (changes: PhoneRecords) => Promise<Counters>;

/** Thrown while a record is applied: no later attempt could change it. */
export class RecordConflict extends Error {
  constructor(
    reason: string,
    readonly details: JsonRecord = {},
  ) {
    super(reason);
  }
}

const MAX_APPLIED_ID_LEN = 128;

type Options = {
  domain: string;
  /** Answers whether the record counts; one that was applied before may not. */
  apply: (record: JsonRecord) => boolean | Promise<boolean>;
  /** Stands before the message of a store that refuses a record. */
  prefix?: string;
  /** Of different ids; for stores that wait for the disk each time, where several can share one wait. */
  atOnce?: number;
};

/**
 * Applies one record after another. What the disk refuses may succeed later, so it counts as a failure and the phone sends
 * it again. Everything else becomes a conflict: one bad record must not hold up all later ones for ever.
 */
export async function applyEach(
  { records, conflicts }: Pick<PhoneRecords, 'records' | 'conflicts'>,
  { domain, apply, prefix = '', atOnce = 1 }: Options,
): Promise<{ count: number; failures: number }> {
  let count = 0;
  let failures = 0;
  let next = 0;
  const refused: SyncConflict[] = [];
  const slices = createWorkSlices();
  // Two versions of one note have to come in their order.
  const turns = createWorkQueue();

  async function applyNext(): Promise<void> {
    while (next < records.length) {
      const number = next++;
      const record = records[number]!;
      await turns.run(readId(record.id), async () => {
        try {
          if (await apply(record)) count += 1;
        } catch (error) {
          if (mayPass(error)) failures += 1;
          else refused[number] = describeConflict(domain, record, error, prefix);
        }
      });
      if (slices.isOver()) await slices.next();
    }
  }

  await Promise.all(Array.from({ length: atOnce }, applyNext));
  conflicts.push(...refused.filter(Boolean));
  return { count, failures };
}

export function describeConflict(
  domain: string,
  record: JsonRecord,
  error: unknown,
  prefix = '',
): SyncConflict {
  const about = { domain, id: readId(record.id) || undefined, op: record.op };
  if (error instanceof RecordConflict) return { ...about, reason: error.message, ...error.details };
  return { ...about, reason: `${prefix}${errorMessage(error) || 'error'}` };
}

/** The system's errors have a code, and so have the language's own, which are the fault of the record. */
export function mayPass(error: unknown): boolean {
  if (!isRecord(error)) return false;
  const { code, status } = error;
  return (typeof code === 'string' && !code.startsWith('ERR_')) || status === 503;
}

/** The phone's ids are opaque texts; empty when there is none. */
export function readId(id: unknown): string {
  return typeof id === 'string' || typeof id === 'number' ? String(id) : '';
}

/** Such ids are kept for ever, so they have to be short. */
export function requireShortId(id: unknown): string {
  const text = readId(id);
  if (text.length > MAX_APPLIED_ID_LEN) throw new RecordConflict('id-too-long', { id: undefined });
  return text;
}

export function readText(value: unknown): string {
  return value === undefined || value === null ? '' : String(value);
}
