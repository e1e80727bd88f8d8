/*
 * Turns the type and status that a job carries as plain strings into what a screen shows, and
 * tells which types can be paused. The lookups go to constant tables, and nothing here holds
 * state. A type or status that its table lacks is shown just as it came, so an unknown one still
 * has a name.
 */
import type { BadgeTone } from '#lib/ui/badge.js';
import { ownValue } from '#shared/values/unknown-values.js';

const TYPES: Record<string, string> = {
  'consolidation-dryrun': 'Memory Digest (Preview)',
  'consolidation-write': 'Memory Digest',
  'embed-index': 'Smart Connections',
  'dream-cycle': 'Dream Cycle',
  'import-twitter-archive': 'Twitter Archive Import',
  'import-twitter-sync': 'Twitter Sync (OAuth)',
  'import-chatgpt': 'ChatGPT Import',
  'import-openai': 'ChatGPT Import',
  'import-claude': 'Claude Import',
  'import-gemini': 'Gemini Import',
  'import-grok': 'Grok Import',
  'import-cursor': 'Cursor Logs Import',
  'import-cursor-db': 'Cursor Import',
  'import-claude-code': 'Claude Code Sessions Import',
  'timeline-scan': 'Timeline Scan',
};

/** Those that look between their steps whether they are to wait. */
const PAUSABLE: ReadonlySet<string> = new Set([
  'consolidation-dryrun',
  'consolidation-write',
  'embed-index',
  'dream-cycle',
]);

type StatusLook = { label: string; tone?: BadgeTone };

const DONE: StatusLook = { label: 'Done', tone: 'good' };
const FAILED: StatusLook = { label: 'Failed', tone: 'bad' };

/**
 * Two spellings can share a look: done and completed, failed and error. Cancelling is as bad in
 * tone as a failure, so the tone alone does not tell that a job has failed.
 */
const STATUSES: Record<string, StatusLook> = {
  done: DONE,
  completed: DONE,
  running: { label: 'Running', tone: 'info' },
  paused: { label: 'Paused', tone: 'sun' },
  cancelling: { label: 'Cancelling', tone: 'bad' },
  cancelled: { label: 'Cancelled' },
  failed: FAILED,
  error: FAILED,
};

export function isPausable({ type }: { type: string }): boolean {
  return PAUSABLE.has(type);
}

export function nameJobType(type: string): string {
  return ownValue(TYPES, type) ?? type;
}

export function describeStatus(status: string): StatusLook {
  return ownValue(STATUSES, status) ?? { label: status };
}
