import { setTimeout as wait } from 'node:timers/promises';
import type { MemoryManager } from '#store/memory-manager.js';
import type { JobBody } from '../registry/internal-jobs.js';
import { describeMemory } from './describe-memory.js';

const PAGE_SIZE = 500;

/** Counts the memories by type, and changes nothing. */
export function createConsolidationPreviewJob({
  memoryManager,
}: {
  memoryManager: Pick<MemoryManager, 'getMemories'>;
}): JobBody {
  return async function runConsolidationDryRun(run) {
    run.log(`Node ${describeMemory()} before dry-run`);
    run.log('Starting consolidation dry-run...');
    const memories = await memoryManager.getMemories();
    const total = memories.length;
    const countByType = new Map<string, number>();
    for (let start = 0; start < total; start += PAGE_SIZE) {
      await run.checkpoint();
      const page = memories.slice(start, start + PAGE_SIZE);
      for (const { type } of page) {
        countByType.set(type || 'unknown', (countByType.get(type || 'unknown') ?? 0) + 1);
      }
      const counted = start + page.length;
      const percent = Math.round((100 * counted) / total);
      run.setProgress(percent, `Scanned ${counted}/${total} items (${percent}%)`);
      await wait(10);
    }
    const counts = Object.fromEntries(countByType);
    run.log(`Type breakdown: ${JSON.stringify(counts)}`);
    const message = `Scanned ${total} items`;
    // The history shows the last line.
    run.log(message);
    return { message, result: { counts, total } };
  };
}
