/*
 * Keeps the summaries of runs in two files beside the debug log: one is overwritten with the
 * latest summary, the other grows by a line with each run. A summary goes through `mark` before it
 * is written and through `pickOwn` after it is read, which keeps the profiles apart. The samples
 * in it lose their snippets on the way into the files and get new ones from the memory store on
 * the way out, both by `changeSamples`.
 */
import { readFile } from 'node:fs/promises';
import { dirname, join, resolve } from 'node:path';
import { readIfPresent } from '#base/files/json-file.js';
import { appendJsonLine, parseJsonLines } from '#base/files/json-lines.js';
import { parseJson } from '#base/files/parse-json.js';
import { fileQueue } from '#base/files/work-queue.js';
import { writeFileAtomic } from '#base/files/write-atomic.js';
import { createWorkSlices } from '#base/processes/work-slices.js';
import type { DreamSummary } from '#shared/memory/dream-cycle.js';
import {
  errorMessage,
  isRecord,
  type JsonRecord,
  listOf,
  recordOf,
  textOf,
} from '#shared/values/unknown-values.js';
import type { MemoryManager } from '#store/memory-manager.js';
import type { RouteContext } from '../../../server/route-context.js';
import { createOwnRecords } from '../../system/profiles/own-records.js';
import { toSnippet } from './summarize-run.js';

export type RunHistory = ReturnType<typeof createRunHistory>;

type HistoryServices = Pick<RouteContext, 'debugLogPath' | 'activeProfileId' | 'KESTRELBAY_ROOT'> & {
  memoryManager: Pick<MemoryManager, 'getMemory'>;
};

/**
 * The summaries of this profile's nights, in files that hold those of every profile. The files quote no memory, as they would
 * keep what is deleted later: who reads them is told how the memories begin that are still there.
 */
export function createRunHistory({ debugLogPath, memoryManager, ...profile }: HistoryServices) {
  const lastPath = join(dirname(debugLogPath), 'last-dream-summary.json');
  const allPath = join(dirname(debugLogPath), 'dream-runs.jsonl');
  const { mark, pickOwn } = createOwnRecords(profile);

  async function saveSummary(run: DreamSummary, log: (line: string) => void): Promise<void> {
    // The id has to stay in each sample, since `quote` finds the memory by it.
    const summary = await changeSamples(mark(run), ({ contentSnippet: _, ...sample }) => sample);
    // Each of the two writes handles its own error by a line in the log, so the history is still
    // appended to when the single file cannot be written.
    await writeFileAtomic(lastPath, JSON.stringify(summary, null, 2)).then(
      () => log(`Summary saved to ${lastPath}`),
      (error) => log(`Failed to save summary: ${errorMessage(error)}`),
    );
    await appendJsonLine(allPath, summary).catch((error) =>
      log(`Failed to append run history: ${errorMessage(error)}`),
    );
  }

  async function readLastSummary(): Promise<JsonRecord | null> {
    const text = await readIfPresent(lastPath);
    if (text === null) return null;
    const [last] = pickOwn([recordOf(parseJson(text))]);
    // That was the last night of another profile.
    if (!last) return (await readLastRuns(1))[0] ?? null;
    return changeSamples(last, quote);
  }

  /** Newest first. Damaged lines among the last ones are passed over. */
  async function readLastRuns(limit: number): Promise<JsonRecord[]> {
    // A history that is missing or cannot be read counts as empty.
    const text = await fileQueue.run(resolve(allPath), () => readFile(allPath, 'utf8')).catch(() => '');
    const runs: JsonRecord[] = [];
    const slices = createWorkSlices();
    // Going back from the end lets the loop stop early in a long history. With a limit of 2 and
    // lines of the profiles own, own, other, own, it takes the fourth and the second and never
    // parses the first.
    for (const line of text.split('\n').reverse()) {
      if (runs.length === limit) break;
      if (slices.isOver()) await slices.next();
      runs.push(...pickOwn(parseJsonLines(line).filter(isRecord)));
    }
    return Promise.all(runs.map((run) => changeSamples(run, quote)));
  }

  // The sample of a deleted memory stays in the list with its other fields; only its snippet is
  // made from an empty text.
  async function quote(sample: JsonRecord): Promise<JsonRecord> {
    const memory = await memoryManager.getMemory(textOf(sample.id));
    return { ...sample, contentSnippet: toSnippet(memory?.content ?? '') };
  }

  return { saveSummary, readLastSummary, readLastRuns };
}

/**
 * Gives back a new summary and leaves the given one as it is. The samples are changed side by
 * side, yet keep their phases and their order. A summary without a record of samples is returned
 * untouched.
 */
async function changeSamples(
  summary: JsonRecord,
  change: (sample: JsonRecord) => JsonRecord | Promise<JsonRecord>,
): Promise<JsonRecord> {
  if (!isRecord(summary.archivedSamples)) return summary;
  const samples = Object.entries(summary.archivedSamples).map(async ([phase, list]) => [
    phase,
    await Promise.all(listOf(list).map((sample) => change(recordOf(sample)))),
  ]);
  return { ...summary, archivedSamples: Object.fromEntries(await Promise.all(samples)) };
}
