/*
 * Two steps that decide how pictures appear with a message are checked here: `groupFiles`, which
 * collects the files linked to it, and `noteMissingPictures`, which rewrites the picture markers
 * in its text.
 */
import { expect, test } from 'vitest';
import { noteMissingPictures } from '#lib/words/readable-memory.js';
import type { CanvasNode } from '#shared/graph/graph-records.js';
import { groupFiles } from './group-files.js';

// Only `second` and `note` link to the question directly. `first` is found by walking back from
// `second`, and is put before it.
test('all pictures of an imported message stand at it, also those that are a chain', () => {
  const types = { first: 'imageContext', second: 'imageContext', note: 'file', question: 'gptInput' };
  const nodes = Object.entries(types).map(
    ([id, type]): CanvasNode => ({
      id,
      type,
      position: { x: 0, y: 0 },
      data: { label: id },
    }),
  );
  const edges = ['first-second', 'second-question', 'note-question'].map((id) => {
    const [source, target] = id.split('-') as [string, string];
    return { id, source, target };
  });
  const files = groupFiles({ nodes, edges }).get('question');
  expect(files?.map(({ id }) => id)).toEqual(['first', 'second', 'note']);
});

// A marker line goes when its size is among the given ones and otherwise becomes a note, while one
// inside a sentence stays.
test.each([
  ['[Image 40x30]\nWhich knot?', ['40x30'], 'Which knot?'],
  ['[Image 40x30]\nWhich knot?', [], 'Picture, 40 × 30 (did not come along with the import)\nWhich knot?'],
  ['[Image 9x9]\n[Image 40x30]\nHm', ['40x30'], 'Picture, 9 × 9 (did not come along with the import)\nHm'],
  ['[Image]', ['40x30'], ''],
  ['See [Image 40x30]', [], 'See [Image 40x30]'],
])('%j with pictures %j reads %j', (content, sizes, text) =>
  expect(noteMissingPictures(content, sizes)).toBe(text),
);
