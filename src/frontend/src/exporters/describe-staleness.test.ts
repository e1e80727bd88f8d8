/*
 * Pins the wording that tells how old the last export is and what has changed since, including
 * singular, plural and fewer keystones.
 */
import { expect, test } from 'vitest';
import type { LastExport } from '#shared/exports/claude-code-export.js';
import { describeExportStaleness } from './describe-staleness.js';

/**
 * An export of today that is stale for no stated reason; each case lays its changes over it.
 * Unchanged, it must read "context drifted since".
 */
const EXPORTED = {
  hasEverExported: true,
  isStale: true,
  lastExportedAt: null,
  daysSinceExport: 0,
  keystoneDelta: 0,
  lumoraBriefChanged: false,
};

test('is in sync only with a file that is in use', () => {
  const describe = (installed: LastExport['installed']) =>
    describeExportStaleness({ ...EXPORTED, isStale: false }, { blockHash: '', installed })?.text;
  expect(describe('nothing')).toBe('Last exported today · not installed yet.');
  expect(describe('another')).toBe('Last exported today · Claude Code has another CLAUDE.md.');
  expect(describe('this')).toBe('Last exported today · in sync.');
});

// No install state is passed here, and an export that is not stale then still reads "in sync".
test.each([
  [{ hasEverExported: false, isStale: false }, 'Never exported yet.'],
  [{ isStale: false, daysSinceExport: 3 }, 'Last exported 3 days ago · in sync.'],
  [
    { keystoneDelta: -2, lumoraBriefChanged: true },
    'Last exported today · 2 fewer keystones + Lumora brief refreshed since.',
  ],
  [{ daysSinceExport: 1, keystoneDelta: 1 }, 'Last exported 1 day ago · 1 new keystone since.'],
  [{}, 'Last exported today · context drifted since.'],
])('%j', (changes, text) => {
  expect(describeExportStaleness({ ...EXPORTED, ...changes })?.text).toBe(text);
});
