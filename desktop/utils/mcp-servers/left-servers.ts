import type { ChildProcess } from 'node:child_process';
import { join } from 'node:path';
import { createJsonFile } from '../../../src/backend/base/files/json-file.js';
import { endLeftTree, readStartTime } from '../../../src/backend/base/processes/process-tree.js';
import { recordOf, textOf } from '../../../src/shared/records.js';
import type { UserMcpServers } from './run-server.js';

/** When each server was started, by its process id: the id alone may belong to another program by now. */
type StartTimes = Record<string, string>;

/** Remembers a server that was just started, in case the application crashes before it can end it. */
export async function noteServer(dataRoot: string, { pid }: ChildProcess): Promise<void> {
  const startTime = pid && (await readStartTime(pid));
  if (startTime) await openNotes(dataRoot).update((notes) => ({ ...notes, [pid]: startTime }));
}

/** Ends what a crash has left running. Many servers do not end when nobody speaks to them any more. */
export async function endLeftServers(dataRoot: string, running: UserMcpServers): Promise<void> {
  const ownIds = new Set([...running.values()].map(({ process }) => String(process.pid)));
  await openNotes(dataRoot).update(async (notes) => {
    const isOwn = ([pid]: [string, string]) => ownIds.has(pid);
    const left = Object.entries(notes).filter((note) => !isOwn(note));
    await Promise.all(left.map(([pid, startTime]) => endLeftTree(Number(pid), startTime)));
    return Object.fromEntries(Object.entries(notes).filter(isOwn));
  });
}

function openNotes(dataRoot: string) {
  return createJsonFile<StartTimes>({
    path: join(dataRoot, 'logs', 'mcp-servers.json'),
    parse: (value) =>
      Object.fromEntries(Object.entries(recordOf(value)).map(([pid, time]) => [pid, textOf(time)])),
    empty: () => ({}),
  });
}
