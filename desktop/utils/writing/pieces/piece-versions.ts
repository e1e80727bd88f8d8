import { open, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { type Clock, systemClock } from '#base/clock/clock.js';
import { isMissing, removeFile } from '#base/files/json-file.js';
import { listNames } from '#base/files/list-names.js';
import { writeFileAtomic } from '#base/files/write-atomic.js';
import { orderByAge } from '#shared/values/recorded-times.js';
import { recordOf } from '#shared/values/unknown-values.js';
import type { RefinerHistoryEntry } from '#shared/writing/writing-steps.js';
import { Refusal } from '../../system/http/refusal.js';
import { isHeld, type Loss } from '../../system/texts/replace-text.js';
import { readTimeName, TIME_NAME, toTimeName } from '../../system/texts/time-names.js';

/** On its way into the history. With a `loss`, it is only needed where no other version holds what goes. */
export type NewVersion = RefinerHistoryEntry & { loss?: Loss };

type Texts = { inputDraft?: string; revisedDraft?: string };

/** Of those that come by themselves. What the user has saved does not count, and never makes room. */
const MAX_VERSIONS = 20;
/** The name tells the kind, so that nothing has to be read to count or to choose. */
const NAME = new RegExp(`^${TIME_NAME}\\.(saved|kept|refined)\\.jsonl$`);
/** Longer than what a refining says, mostly. */
const HEAD_BYTES = 2 ** 15;

/**
 * The history of one piece. Each version has a file that is written once: a line with what is said of it, and one with its
 * texts. All changes belong into the piece's queue.
 */
export function openPieceVersions(folder: string, clock: Clock = systemClock) {
  const pathOf = (id: string) => join(folder, id);

  /** The newest first. */
  async function listIds(): Promise<string[]> {
    const ids = (await listNames(folder)).filter((name) => NAME.test(name));
    return orderByAge(ids, readTimeName, clock.now()).reverse();
  }

  /** The newest first, without their texts. */
  async function list(): Promise<RefinerHistoryEntry[]> {
    const entries = await Promise.all((await listIds()).map((id) => ifReadable(readEntry(id))));
    return entries.filter((entry) => entry !== null);
  }

  async function countRefinings(): Promise<number> {
    return (await listIds()).filter((id) => id.includes('.refined.')).length;
  }

  async function readEntry(id: string): Promise<RefinerHistoryEntry> {
    const file = await open(pathOf(id));
    try {
      const { buffer, bytesRead } = await file.read(Buffer.alloc(HEAD_BYTES), 0, HEAD_BYTES, 0);
      const end = buffer.subarray(0, bytesRead).indexOf('\n');
      const head =
        end < 0 ? (await readFile(pathOf(id), 'utf8')).split('\n', 1)[0]! : buffer.toString('utf8', 0, end);
      return { ...JSON.parse(head), id };
    } finally {
      await file.close();
    }
  }

  /** Null for one that is not there. */
  async function read(id: string): Promise<RefinerHistoryEntry | null> {
    if (!NAME.test(id)) return null;
    return ifReadable(readFile(pathOf(id), 'utf8').then((lines) => joinTexts(lines, id)));
  }

  async function* readAll(ids?: string[]): AsyncGenerator<RefinerHistoryEntry> {
    for (const id of ids ?? (await listIds())) {
      const version = await read(id);
      if (version) yield version;
    }
  }

  /** Takes in what a change of the piece has put into its history; the newest stands first. */
  async function add(versions: readonly NewVersion[], draft: string): Promise<void> {
    for (const { loss, ...version } of versions.toReversed()) {
      if (loss && (await holds(loss, version.inputDraft ?? ''))) continue;
      const [newest] = await listIds();
      await write(`${toTimeName(clock.now(), newest)}.${kindOf(version)}.jsonl`, version);
      await makeRoom(draft);
    }
  }

  /** Earlier versions of the application have kept the whole history in the piece's file. Done again, it makes the same files. */
  async function takeOver(versions: readonly RefinerHistoryEntry[]): Promise<void> {
    let lastMs = 0;
    for (const version of versions.toReversed().map(recordOf) as RefinerHistoryEntry[]) {
      lastMs = Math.max(Date.parse(version.ranAt) || 0, lastMs + 1);
      const isSaved =
        version.isCheckpoint && !version.source && !MADE_BY_ITSELF.test(version.checkpointLabel ?? '');
      const entry = { ...version, ...(isSaved && { isSaved: true as const }) };
      await write(`${toTimeName(lastMs)}.${kindOf(entry)}.jsonl`, entry);
    }
  }

  async function write(id: string, version: RefinerHistoryEntry): Promise<void> {
    if (!NAME.test(id)) throw new Refusal(400, 'Not the id of a version');
    await writeFileAtomic(pathOf(id), splitTexts(version));
  }

  async function holds(loss: Loss, stored: string): Promise<boolean> {
    for await (const { inputDraft } of readAll()) {
      if (isHeld(loss, stored, [inputDraft ?? ''])) return true;
    }
    return false;
  }

  /** Where the history is full, the version goes of which the others hold the most, else the oldest. */
  async function makeRoom(draft: string): Promise<void> {
    const ids = await listIds();
    const passing = ids.filter((id) => !id.includes('.saved.'));
    if (passing.length <= MAX_VERSIONS) return;
    const counts = new Map<string, number>();
    const texts = new Map<string, Set<string>>();
    const count = (lines: Set<string>) => {
      for (const line of lines) counts.set(line, (counts.get(line) ?? 0) + 1);
    };
    count(readLines(draft));
    for await (const { id, inputDraft = '' } of readAll(ids)) {
      texts.set(id!, readLines(inputDraft));
      count(texts.get(id!)!);
    }
    // The newest has only just come, and the latest revision may still wait to be applied.
    const latestRevision = passing.find((id) => id.includes('.refined.'));
    const own = passing.map((id, index) =>
      index === 0 || id === latestRevision
        ? Number.POSITIVE_INFINITY
        : [...(texts.get(id) ?? [])].reduce(
            (sum, line) => sum + (counts.get(line) === 1 ? line.length : 0),
            0,
          ),
    );
    await remove(passing[own.lastIndexOf(Math.min(...own))]!);
  }

  /** Whether there was one. */
  async function remove(id: string): Promise<boolean> {
    return NAME.test(id) && removeFile(pathOf(id));
  }

  return { list, countRefinings, read, readAll, add, takeOver, write, remove };
}

const MADE_BY_ITSELF = /^(?:Cut: |Before a newer draft$|A draft without its end$)/;

function kindOf({ isCheckpoint, isSaved }: RefinerHistoryEntry): 'saved' | 'kept' | 'refined' {
  return isSaved ? 'saved' : isCheckpoint ? 'kept' : 'refined';
}

function splitTexts({ id: _id, inputDraft, ...version }: RefinerHistoryEntry): string {
  const { revisedDraft, ...result } = version.result ?? {};
  const isLegacy = !inputDraft && !version.isCheckpoint;
  const entry = { ...version, result, ...(isLegacy && { isLegacy }) };
  // A state that was kept is its own result.
  const texts: Texts = { inputDraft, ...(revisedDraft !== inputDraft && { revisedDraft }) };
  return `${JSON.stringify(entry)}\n${JSON.stringify(texts)}\n`;
}

function joinTexts(lines: string, id: string): RefinerHistoryEntry {
  const [head = '', rest = ''] = lines.split('\n');
  const entry: RefinerHistoryEntry = JSON.parse(head);
  const { inputDraft, revisedDraft = inputDraft }: Texts = JSON.parse(rest);
  return { ...entry, id, inputDraft, result: { ...entry.result, revisedDraft } };
}

function readLines(text: string): Set<string> {
  const lines = text.split('\n').map((line) => line.trim());
  return new Set(lines.filter(Boolean));
}

/** One may have made room since the folder was listed, and a damaged one costs no other its place. */
async function ifReadable<T>(reading: Promise<T>): Promise<T | null> {
  try {
    return await reading;
  } catch (error) {
    if (isMissing(error) || error instanceof SyntaxError) return null;
    throw error;
  }
}
