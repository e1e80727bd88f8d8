import { getScriptPath } from '#base/processes/script-path.js';
import { openWorkerCalls } from '#base/processes/worker-calls.js';
import type { TakenMessages } from '#shared/imports/converter.js';
import { type Summary, summarizeConversationFile } from './summarize-file.js';

type ListedFile = { path: string; taken?: TakenMessages };

const MAX_THREADS = 4;
/** Fewer are read before another thread has started. */
const FILES_FOR_A_THREAD = 1500;

/** What `summarizeConversationFile` tells of each. Ten years leave so many that several threads share them. */
export async function summarizeFiles(files: readonly ListedFile[]): Promise<(Summary | null)[]> {
  const share = Math.max(FILES_FOR_A_THREAD, Math.ceil(files.length / MAX_THREADS));
  const elsewhere: Promise<string>[] = [];
  // The first share is this thread's own.
  for (let start = share; start < files.length; start += share)
    elsewhere.push(summarizeElsewhere(files.slice(start, start + share)));
  const own = files.slice(0, share).map(summarize);
  const others = await Promise.all(elsewhere);
  return [...own, ...others.flatMap((text): (Summary | null)[] => JSON.parse(text))];
}

export const summaryFunctions = {
  /** As JSON, which threads hand over faster than thousands of objects. */
  summarizeShare: (files: readonly ListedFile[]): string => JSON.stringify(files.map(summarize)),
};

async function summarizeElsewhere(files: readonly ListedFile[]): Promise<string> {
  const scriptPath = getScriptPath('summary-worker.js', import.meta.dirname);
  const { call, close } = openWorkerCalls(scriptPath, () => summaryFunctions);
  try {
    return await call('summarizeShare', files);
  } finally {
    close();
  }
}

function summarize({ path, taken }: ListedFile): Summary | null {
  return summarizeConversationFile(path, taken);
}
