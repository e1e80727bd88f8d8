/*
 * Keeps dream cycle summaries in two files beside the debug log: one holds the latest summary and
 * is replaced at each save, the other gains a line per run. Both paths are fixed when the history
 * is created, and the three returned functions share them.
 */
import { readFile } from 'node:fs/promises';
import { dirname, join, resolve } from 'node:path';
import { readIfPresent } from '../../../src/backend/base/files/json-file.js';
import { appendJsonLine, parseJsonLines } from '../../../src/backend/base/files/json-lines.js';
import { fileQueue } from '../../../src/backend/base/files/work-queue.js';
import { writeFileAtomic } from '../../../src/backend/base/files/write-atomic.js';
import type { DreamSummary } from '../../../src/shared/dream-cycle.js';
import { errorMessage, isRecord, type JsonRecord, recordOf } from '../../../src/shared/records.js';

export type RunHistory = ReturnType<typeof createRunHistory>;

/** The summaries of all nights, of every profile. They quote no memory. */
export function createRunHistory({ debugLogPath }: { debugLogPath: string }) {
  const lastPath = join(dirname(debugLogPath), 'last-dream-summary.json');
  const allPath = join(dirname(debugLogPath), 'dream-runs.jsonl');

  // Failed writes are logged and do not reject, and the history line is attempted even when the
  // first file could not be written.
  async function saveSummary(summary: DreamSummary, log: (line: string) => void): Promise<void> {
    await writeFileAtomic(lastPath, JSON.stringify(summary, null, 2)).then(
      () => log(`Summary saved to ${lastPath}`),
      (error) => log(`Failed to save summary: ${errorMessage(error)}`),
    );
    await appendJsonLine(allPath, summary).catch((error) =>
      log(`Failed to append run history: ${errorMessage(error)}`),
    );
  }

  // Text that is not JSON rejects here, unlike in the list of runs.
  async function readLastSummary(): Promise<JsonRecord | null> {
    const text = await readIfPresent(lastPath);
    return text === null ? null : recordOf(JSON.parse(text));
  }

  /** Newest first. Damaged lines among the last ones are passed over. */
  async function readLastRuns(limit: number): Promise<JsonRecord[]> {
    // Waits its turn among work queued under the same resolved path. A failed read counts as an
    // empty history.
    const text = await fileQueue.run(resolve(allPath), () => readFile(allPath, 'utf8')).catch(() => '');
    // The limit counts lines before parsing: of the last 5 with one damaged, 4 runs come back.
    const lines = text.split('\n').filter((line) => line.trim() !== '');
    return parseJsonLines(lines.slice(-limit).join('\n')).filter(isRecord).reverse();
  }

  return { saveSummary, readLastSummary, readLastRuns };
}
