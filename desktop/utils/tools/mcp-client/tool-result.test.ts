import sharp from 'sharp';
import { expect, test } from 'vitest';
import { readToolResult } from './tool-result.js';

const png = await sharp({ create: { width: 4, height: 4, channels: 3, background: 'teal' } })
  .png()
  .toBuffer();
const data = png.toString('base64');

test('a small file that would fill the memory when it is opened is left out', async () => {
  const large = { width: 7000, height: 7000, channels: 3, background: 'teal' } as const;
  const bomb = (await sharp({ create: large }).png().toBuffer()).toString('base64');
  const answer = await readToolResult({
    content: [
      { type: 'image', data: bomb },
      { type: 'image', data },
    ],
  });
  expect(answer).toHaveProperty('_imageForClaude.length', 1);
});

test.each([
  ['alone', [], 'The answer is a picture.'],
  ['with words', [{ type: 'text', text: 'The pier' }], 'The pier'],
])('a picture %s goes beside the result, never in it', async (_case, texts, result) => {
  const answer = await readToolResult({
    content: [
      ...texts,
      { type: 'image', data, mimeType: 'image/png' },
      { type: 'resource', resource: { uri: 'a:b', mimeType: 'image/jpeg', blob: data } },
      { type: 'image', data: 'bm8gcGljdHVyZQ==', mimeType: 'image/png' },
    ],
  });
  expect({ ...answer }).toEqual({ result });
  // Whatever the server calls them, a provider goes by what they are.
  const picture = { type: 'image', source: { type: 'base64', media_type: 'image/png', data } };
  expect(answer).toHaveProperty('_imageForClaude', [picture, picture]);
});
