import { join } from 'node:path';
import { createProgramNotes } from '#base/processes/left-programs.js';

/** Many servers do not end when nobody speaks to them any more. */
export function openServerNotes(dataRoot: string) {
  return createProgramNotes(join(dataRoot, 'logs', 'mcp-servers.json'));
}
