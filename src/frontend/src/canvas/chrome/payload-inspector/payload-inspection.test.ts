import { expect, test } from 'vitest';
import { layerColor } from './layer-colors.js';
import { payloadSummaryLine } from './payload-inspection.js';

test.each([
  [{ memory: null, request: null }, 'No payload captured yet'],
  [{ memory: { totalTokenEstimate: 0 }, request: null }, 'Payload captured'],
  [
    { memory: { totalTokenEstimate: 20 }, request: { model: 'm'.repeat(30), toolCount: 0, streaming: true } },
    `${'m'.repeat(25)}...  |  ~20 ctx tokens  |  0 tools  |  streaming`,
  ],
])('a payload in one line: %j', (halves, line) => {
  expect(payloadSummaryLine(halves)).toBe(line);
});

test('layers without a colour of their own always get the same', () => {
  expect(layerColor('open-todos')).toBe('#f59e0b');
  expect(layerColor('ab')).toBe('hsl(225 60% 60%)');
  expect(layerColor('relevantMemories')).toMatch(/^hsl\(\d+ 60% 60%\)$/);
});
