import type { ImporterProgress } from './importer-contract.js';

/** Tells of each conversation when it begins. Answers false instead once the user has stopped the import. */
export function createProgressReport({ onProgress, shouldCancel }: ImporterProgress, total: number) {
  let current = 0;

  return function beginConversation(title: string): boolean {
    if (shouldCancel?.()) {
      onProgress?.(current, total, `Cancelled at ${current}/${total}`);
      return false;
    }
    current += 1;
    onProgress?.(current, total, `Processing conversation ${current}/${total}: ${title}`);
    return true;
  };
}
