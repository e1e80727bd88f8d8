import { getScriptPath } from '#base/processes/script-path.js';
import { openWorkerCalls } from '#base/processes/worker-calls.js';
import { discoverSessions } from '../claude-code-import/discover-sessions.js';
import { parseSession } from '../claude-code-import/parse-session.js';
import { createCursorReader } from '../cursor-import/cursor-reader.js';

export type CodingToolsReader = ReturnType<typeof openCodingToolsReader>;

/** What reads the files of coding tools, which may be gigabytes. */
export function createCodingToolsFunctions() {
  return { discoverSessions, parseSession, ...createCursorReader() };
}

/** Reads them in a thread of its own, until it is closed. */
export function openCodingToolsReader() {
  const scriptPath = getScriptPath('coding-tools-worker.js', import.meta.dirname);
  return openWorkerCalls(scriptPath, createCodingToolsFunctions);
}

/** For a single question. */
export async function askCodingTools<Answer>(
  ask: (call: CodingToolsReader['call']) => Promise<Answer>,
): Promise<Answer> {
  const reader = openCodingToolsReader();
  try {
    return await ask(reader.call);
  } finally {
    reader.close();
  }
}
