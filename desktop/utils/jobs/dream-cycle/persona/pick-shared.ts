import { join } from 'node:path';
import { pickTold, runAs } from '#store/privacy/audience.js';
import type { MarkedRecord } from '#store/privacy/marked-record.js';

/**
 * Those of Lumora's notes that nobody is kept from. Who she is, she tells wherever her brief is read, also in exports for
 * coding assistants.
 */
export function pickShared<Note extends object>(
  profileRoot: string,
  notes: readonly Note[],
): Promise<Note[]> {
  // A note has the field `madeFrom`, or none that is a mark.
  const records = notes as readonly (Note & MarkedRecord)[];
  return runAs('outside', () => pickTold(join(profileRoot, 'memories'), records));
}
