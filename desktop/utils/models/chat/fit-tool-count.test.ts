import { expect, test } from 'vitest';
import { fitToolCount } from './fit-tool-count.js';

const list = (count: number, prefix: string, server?: string) =>
  Array.from({ length: count }, (_, index) => ({ name: `${prefix}-${index}`, server }));

test('where there are too many tools, the largest server does without its last ones', () => {
  const tools = [...list(60, 'own'), ...list(100, 'repository', 'a'), ...list(10, 'browser', 'b')];
  const messages = [{ role: 'user', content: 'Please call repository-99' }];
  expect(fitToolCount(tools, { provider: 'anthropic', messages })).toEqual({ tools });
  const fitted = fitToolCount(tools, { provider: 'openai', messages });
  expect(fitted.tools).toHaveLength(128);
  const leftOut = tools.filter((tool) => !fitted.tools.includes(tool)).map(({ name }) => name);
  expect([leftOut[0], leftOut.at(-1)]).toEqual(['repository-57', 'repository-98']);
  expect(fitted.toolNotice).toContain('GPT takes 128 tools at most, and there are 170.');
  expect(fitted.toolNotice).toContain(leftOut.join(', '));
});

test('no provider gets so many letters of tools that no room is left for the conversation', () => {
  const long = list(300, 'report', 'ledger').map((tool) => ({ ...tool, description: 'x'.repeat(1000) }));
  const tools = [...list(60, 'own'), ...long];
  const messages = [{ role: 'user', content: 'Please call report-299' }];
  const fitted = fitToolCount(tools, { provider: 'anthropic', messages });
  expect(JSON.stringify(fitted.tools).length).toBeLessThan(210_000);
  expect(fitted.tools).toEqual(expect.arrayContaining([...tools.slice(0, 60), tools.at(-1)]));
  expect(fitted.toolNotice).toContain('The tools of ledger are too long');
});
