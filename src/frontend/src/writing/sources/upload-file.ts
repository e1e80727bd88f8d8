import { askWriting } from '../state/writing-requests.js';

/** Has the server read a file. Nothing is stored. */
export function uploadFile<T>(path: string, file: File, failure: string): Promise<T> {
  const body = new FormData();
  body.set('file', file);
  return askWriting<T>(path, { failure, body });
}

/** Takes each file in its turn. Rejects with the last failure, but not before all were tried. */
export async function forEachFile(files: File[], take: (file: File) => Promise<void>): Promise<void> {
  let failure: unknown;
  for (const file of files) {
    await take(file).catch((error) => {
      failure = error;
    });
  }
  if (failure) throw failure;
}
