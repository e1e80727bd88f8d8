import { isStopped } from '#shared/values/is-stopped.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import { askWriting } from '../state/writing-requests.js';

/** Has the server read a file. Nothing is stored. */
export function uploadFile<T>(path: string, file: File, failure: string): Promise<T> {
  const body = new FormData();
  body.set('file', file);
  return askWriting<T>(path, { failure, body });
}

/** Takes each file in its turn. Rejects with all `problems`, but not before each was tried. */
export async function forEachFile(
  files: File[],
  take: (file: File) => Promise<void>,
  problems: readonly string[] = [],
): Promise<void> {
  const failures: string[] = [];
  for (const file of files) {
    try {
      await take(file);
    } catch (error) {
      if (isStopped(error)) throw error;
      const reason = errorMessage(error);
      failures.push(files.length === 1 || reason.includes(file.name) ? reason : `${file.name}: ${reason}`);
    }
  }
  const told = [...failures, ...problems];
  if (told.length > 0) throw new Error(told.join('\n'));
}
