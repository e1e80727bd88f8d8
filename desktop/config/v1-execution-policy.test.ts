import { expect, test } from 'vitest';
import { filterV1ToolNames, filterV1Tools, isV1CapabilityEnabled } from './v1-execution-policy.js';

test('a reserved name never comes back, in any letter case', () => {
  const names = ['Run_Command', 'web-fetch', 'WEB_FETCH_RAW', 'web_fetch', 'capture_preview'];
  expect(filterV1ToolNames(names)).toEqual(['web-fetch', 'web_fetch']);
  expect(filterV1Tools(names.map((name) => ({ name })))).toEqual([
    { name: 'web-fetch' },
    { name: 'web_fetch' },
  ]);
});

test('what is no list of tools offers none', () => {
  expect(filterV1ToolNames('memory-search')).toEqual([]);
  expect(filterV1Tools(undefined)).toEqual([]);
});

test.each([
  ['scheduledCode', true],
  ['commandShell', false],
  ['ScheduledCode', false],
  ['constructor', false],
])('capability %s: %s', (name, isEnabled) => {
  expect(isV1CapabilityEnabled(name)).toBe(isEnabled);
});
