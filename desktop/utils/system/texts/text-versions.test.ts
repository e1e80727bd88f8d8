/*
 * Checks what is kept of a text that gets replaced, on real files in a temporary folder and on
 * plain strings. `findLoss` says what a replacement would lose, `keep` writes a version unless one
 * holds that already, and `list` and `read` give the versions back. The tables in between call
 * `findLoss` alone; the other tests each open a folder of their own, so their versions do not mix.
 */
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { createTestClock } from '#base/clock/clock.js';
import { HOUR_MS } from '#shared/values/durations.js';
import { findLoss } from './replace-text.js';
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
  // The clock is not moved in this loop, so the edits lie close together while "first" and
  // "second" are hours away. Past 20 versions `findLeastNeeded` picks from the closest ones, which
  // spares both old texts.
  for (let number = 1; number <= 50; number++) await keep(`edit ${number}`);
  const texts = await Promise.all((await list('edit 50')).map(({ id }) => read(id)));
  expect(texts).toHaveLength(20);
  expect(texts.slice(-2)).toEqual(['second', 'first']);
  expect(texts[0]).toBe('edit 50');
});

/**
 * About 305,000 letters, more than the 200,000 that `findCut` looks through once shared lines are
 * dropped.
 */
const BOOK = Array.from({ length: 9000 }, (_, index) => `Paragraph ${index} tells of the sea.`).join('\n\n');
const PARAGRAPH =
  'The crane of 1911 was sold for scrap, and nobody in the port office could say who had signed for it.';

test.each([
  ['a paragraph', `<p>Ships.</p><p>${PARAGRAPH}</p><p>Tides.</p>`, '<p>Ships.</p><p>Tides.</p>'],
  ['a sentence', `We asked. ${PARAGRAPH} Then we left.`, 'We asked. Then we left.'],
  [
    'a picture',
    '<p>A</p><p><img src="/a/1.png"></p><p><img src="/a/2.png"></p>',
    '<p>A</p><p><img src="/a/1.png"></p>',
  ],
  ['Japanese', '港。その古いクレーンは誰にも知らされないまま売られた。海。', '港。海。'],
])('%s that was cut by hand is kept', (_what, stored, next) => {
  // Either kind of loss passes. The paragraph leaves 12 of 112 visible letters, under half, and is
  // lost as 'text'; the picture leaves 21 of 41 and goes through `findCut`, where one picture
  // weighs the full 8.
  expect(findLoss({ stored, next, base: stored })).not.toBeNull();
});

test.each([
  ['typed', 'We asked.', `We asked. ${PARAGRAPH}`],
  ['corrected', PARAGRAPH, PARAGRAPH.replace('sold for scrap', 'scrapped').replace('1911', '1912')],
  ['moved', `${PARAGRAPH}\n\nShips.\n\nTides.`, `Ships.\n\nTides.\n\n${PARAGRAPH}`],
  ['moved to the end of a book', `${PARAGRAPH}\n\n${BOOK}`, `${BOOK}\n\n${PARAGRAPH}`],
  ['typed at both ends of a book', `One.\n\n${BOOK}`, `One and more.\n\n${BOOK}\n\n${PARAGRAPH}`],
])('what was %s can be typed again', (_what, stored, next) => {
  // The correction breaks six pairs of words, from "of 1911" to "scrap and", and a cut needs
  // eight.
  expect(findLoss({ stored, next, base: stored })).toBeNull();
});

test('a cut makes a version only where none holds it, and the list tells what each holds', async () => {
  const { keep, list } = openTextVersions(join(folder, 'page'));
  const late = 'They rise and fall, which no timetable of ours has ever known about at all.';
  const rest =
    'Ships wait for nobody, least of all for those who write about them every single day of the year.';
  let stored = `<p>${rest} ${PARAGRAPH}</p><p>${late}</p>`;
  // The first version, kept for the paragraph, still contains `late`, so the second cut writes
  // none.
  for (const gone of [PARAGRAPH, late]) {
    const next = stored.replace(gone, '');
    const loss = findLoss({ stored, next, base: stored });
    expect(loss).toMatchObject({ quote: gone.slice(0, 70) + '…'.slice(0, gone.length - 70) });
    await keep(stored, loss!);
    stored = next;
  }
  const versions = await list(stored);
  expect(versions.map(({ passage }) => passage)).toEqual([expect.stringMatching(/^The crane of 1911.*…$/)]);
});
