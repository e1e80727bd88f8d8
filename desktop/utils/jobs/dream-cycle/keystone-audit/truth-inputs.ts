import type { Keystone } from '#shared/memory/keystones.js';
import { fitText } from '#shared/texts/cut-text.js';
import { toLine } from '#shared/texts/to-line.js';
import { dayOf } from '#shared/values/local-day.js';
import { isRecord, listOf, textOf } from '#shared/values/unknown-values.js';
import type { MemoryEntry, StoredEntry } from '#store/records/memory-entry.js';

/** What the user said lately. */
export type Statement = Pick<MemoryEntry, 'content' | 'timestamp'> & {
  /** The memory that holds it. */
  entry?: StoredEntry;
};

const STATEMENT_CLIP = 280;

/** Of a list that came from anywhere, the keystones that hold today. */
export function listActiveKeystones(keystones: unknown): Keystone[] {
  return listWithContent<Keystone>(keystones).filter(({ status }) => !status || status === 'active');
}

export function listStatements(statements: unknown): Statement[] {
  return listWithContent<Statement>(statements);
}

export function writeStatements(statements: readonly Statement[]): string {
  return statements
    .map(({ timestamp, content }) => {
      const day = dayOf(timestamp) || 'undated';
      return `- [${day}] ${clip(content, STATEMENT_CLIP)}`;
    })
    .join('\n');
}

/** On one line, and no longer than the limit. */
export function clip(text: string, limit: number): string {
  return fitText(toLine(text), limit);
}

/** A field of a model's answer, which may be anything. */
export function clipField(value: unknown, limit: number): string {
  return clip(textOf(value), limit);
}

export function readDate(value: unknown): string | null {
  return typeof value === 'string' ? value.slice(0, 10) : null;
}

function listWithContent<Entry extends { content: string }>(entries: unknown): Entry[] {
  // Whoever reads further fields checks those that matter.
  return listOf(entries).filter((entry) => isRecord(entry) && textOf(entry.content) !== '') as Entry[];
}
