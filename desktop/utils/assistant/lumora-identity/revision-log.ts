import { join } from 'node:path';
import { readIfPresent } from '#base/files/json-file.js';
import { appendJsonLines, parseJsonLines } from '#base/files/json-lines.js';
import { compareTexts } from '#base/text/compare-texts.js';
import type { KeystoneRevisionEntry } from '#shared/lumora/lumora-identity.js';
import { isRecord, textOf } from '#shared/values/unknown-values.js';

/** Adds all changes of one action to the record that the user can look through afterwards. It only ever grows. */
export async function appendRevisions(profileRoot: string, entries: KeystoneRevisionEntry[]): Promise<void> {
  if (entries.length > 0) await appendJsonLines(locateLog(profileRoot), entries);
}

/** The newest first; those of one action stay in their order. Without a log there are none. */
export async function readRevisionLog(profileRoot: string): Promise<KeystoneRevisionEntry[]> {
  const text = await readIfPresent(locateLog(profileRoot)).catch(() => null);
  return parseJsonLines(text ?? '')
    .filter((entry): entry is KeystoneRevisionEntry => isRecord(entry))
    .sort((a, b) => compareTexts(textOf(b.appliedAt), textOf(a.appliedAt)));
}

function locateLog(profileRoot: string): string {
  return join(profileRoot, 'memories', 'Lumora', 'revisions.jsonl');
}
