import { join } from 'node:path';
import { writeFileAtomic } from '#base/files/write-atomic.js';

/** Keeps what a job has written, in place of what its last run wrote. Answers the file's path. */
export async function writeToLogs(name: string, text: string): Promise<string> {
  const path = join(process.cwd(), 'logs', name);
  await writeFileAtomic(path, text);
  return path;
}
