import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { createTestClock, HOUR_MS } from '#base/clock/clock.js';
import { openTextVersions } from './text-versions.js';

const folder = await mkdtemp(join(tmpdir(), 'versions-'));
afterAll(() => rm(folder, { recursive: true }));

test('a model that writes a file again and again pushes out nothing that is older', async () => {
  const clock = createTestClock();
  const { keep, list, read } = openTextVersions(join(folder, 'plan.md'), clock);
  for (const text of ['first', 'second', 'second']) {
    await keep(text);
    await clock.advance(HOUR_MS);
  }
  for (let number = 1; number <= 50; number++) await keep(`edit ${number}`);
  const texts = await Promise.all((await list()).map(({ id }) => read(id)));
  expect(texts).toHaveLength(20);
  expect(texts.slice(-2)).toEqual(['second', 'first']);
  expect(texts[0]).toBe('edit 50');
});
