import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test } from 'vitest';
import { ContextPressureGauge } from './context-pressure-gauge.js';
import { describeContextUsage } from './context-usage.js';
import { formatTokenCount } from './format-token-count.js';
import { SentTokensLine } from './sent-tokens-line.js';

test.each([
  [0, '0'],
  [999, '999'],
  [1049, '1.0k'],
  [1050, '1.1k'],
  [1_500_000, '1500.0k'],
])('%d tokens are %s', (count, text) => expect(formatTokenCount(count)).toBe(text));

test.each([
  [0, 8, 'hsl(45, 90%, 55%)', '(0% of threshold)'],
  [12_000, 4, 'hsl(22.5, 90%, 38.5%)', '(50% of threshold)'],
  [48_000, 0, 'hsl(0, 90%, 22%)', '(100% of threshold)'],
])('the gauge at %d of 24000 tokens', (tokens, litRays, colour, share) => {
  const html = renderToStaticMarkup(<ContextPressureGauge tokens={tokens} />);
  expect(html.match(/opacity="1"/g) ?? []).toHaveLength(litRays);
  expect(html).toContain(`fill="${colour}"`);
  expect(html).toContain(share);
  // A guess is no number to hold on to.
  expect(html).toMatch(/<\/svg><\/span>$/);
});

test('a model that the meter does not know has the usual capacity and its own name', () => {
  expect(describeContextUsage({ payloadSize: 1500, modelName: 'new-model' })).toEqual({
    percent: 0,
    colour: '#10B981',
    size: '1.5K chars',
    model: 'new-model',
  });
  expect(describeContextUsage({ payloadSize: 600_000, modelName: 'gpt-4o' })).toMatchObject({
    percent: 117,
    colour: '#7C2D12',
  });
});

test('sent tokens are told once there are any, cached ones from a thousand on', () => {
  const line = (props: object) => renderToStaticMarkup(<SentTokensLine {...props} />).replace(/<[^>]+>/g, '');
  expect(line({ actualInputTokens: 0, actualOutputTokens: 5 })).toBe('');
  expect(line({ actualInputTokens: 15_400, actualOutputTokens: 0, cacheReadTokens: 999 })).toBe(
    'Sent: ~15.4k tokens',
  );
  expect(line({ actualInputTokens: 15_400, actualOutputTokens: 12, cacheReadTokens: 1000 })).toBe(
    'Sent: ~15.4k tokens· reply ~12· cached ~1.0k',
  );
});
