import { readFile } from 'node:fs/promises';
import { dirname, join, resolve } from 'node:path';
import { readIfPresent } from '#base/files/json-file.js';
import { appendJsonLine, parseJsonLines } from '#base/files/json-lines.js';
import { fileQueue } from '#base/files/work-queue.js';
import { writeFileAtomic } from '#base/files/write-atomic.js';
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
import { toSnippet } from './summarize-run.js';

export type RunHistory = ReturnType<typeof createRunHistory>;

type HistoryServices = { debugLogPath: string; memoryManager: Pick<MemoryManager, 'getMemory'> };

/**
 * The summaries of all nights, of every profile. The files quote no memory, as they would keep what is deleted later: who
 * reads them is told how the memories begin that are still there.
 */
export function createRunHistory({ debugLogPath, memoryManager }: HistoryServices) {
  const lastPath = join(dirname(debugLogPath), 'last-dream-summary.json');
  const allPath = join(dirname(debugLogPath), 'dream-runs.jsonl');

  async function saveSummary(run: DreamSummary, log: (line: string) => void): Promise<void> {
    const summary = await changeSamples({ ...run }, ({ contentSnippet: _, ...sample }) => sample);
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
    return text === null ? null : changeSamples(recordOf(JSON.parse(text)), quote);
  }

  /** Newest first. Damaged lines among the last ones are passed over. */
  async function readLastRuns(limit: number): Promise<JsonRecord[]> {
    const text = await fileQueue.run(resolve(allPath), () => readFile(allPath, 'utf8')).catch(() => '');
    const lines = text.split('\n').filter((line) => line.trim() !== '');
    const runs = parseJsonLines(lines.slice(-limit).join('\n')).filter(isRecord).reverse();
    return Promise.all(runs.map((run) => changeSamples(run, quote)));
  }

  async function quote(sample: JsonRecord): Promise<JsonRecord> {
    const memory = await memoryManager.getMemory(textOf(sample.id));
    return { ...sample, contentSnippet: toSnippet(memory?.content ?? '') };
  }

  return { saveSummary, readLastSummary, readLastRuns };
}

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
