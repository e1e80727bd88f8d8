import { expect, test } from 'vitest';
import { describeExportStaleness } from './describe-staleness.js';

const EXPORTED = {
  hasEverExported: true,
  isStale: true,
  lastExportedAt: null,
  daysSinceExport: 0,
  keystoneDelta: 0,
  lumoraBriefChanged: false,
};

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
