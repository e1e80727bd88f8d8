/*
 * Answers of tools go through `readToolResult`, and the tests look at both halves of what comes
 * back: the text for the model and the hidden `_imageForClaude`. One tiny picture, made once,
 * serves as the valid image. The cases cover pictures that cannot be used, files that come along,
 * and structured data that repeats the texts.
 */
import sharp from 'sharp';
import { expect, test } from 'vitest';
import { readToolResult } from './tool-result.js';

const png = await sharp({ create: { width: 4, height: 4, channels: 3, background: 'teal' } })
  .png()
  .toBuffer();
const data = png.toString('base64');

test('a small file that would fill the memory when it is opened is left out', async () => {
  // One flat colour compresses to very little, yet opening it means 49 million pixels.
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
    ],
  });
  // The spread copies enumerable properties only, so this shows that the pictures do not travel
  // with a copy of the answer.
  expect({ ...answer }).toEqual({ result });
  // Whatever the server calls them, a provider goes by what they are.
  const picture = { type: 'image', source: { type: 'base64', media_type: 'image/png', data } };
  expect(answer).toHaveProperty('_imageForClaude', [picture, picture]);
});

test('the model reads the files that come along, and learns of what it cannot read', async () => {
  // At 1300 characters this is long enough to count as media, but the space after `Pour` breaks
  // the run of 60 that media must begin with. So it has to survive under the key `data`.
  const structuredContent = { cups: 2, data: 'Pour slowly. '.repeat(100) };
  const content = [
    { type: 'text', text: 'Downloaded' },
    { type: 'resource', resource: { uri: 'repo://tea/chai.md', text: 'Twelve cloves' } },
    { type: 'resource', resource: { uri: 'repo://tea/chai.pdf', blob: 'JVBE'.repeat(500) } },
    { type: 'resource_link', uri: 'repo://tea/mint.md', name: 'Mint' },
    { type: 'audio', data: 'UklG'.repeat(500), mimeType: 'audio/wav' },
    { type: 'image', data: 'bm8gcGljdHVyZQ==', mimeType: 'image/png' },
  ];
  const { result } = (await readToolResult({ content, structuredContent })) as { result: string };
  expect(result).toMatch(/^Downloaded\n\nrepo:\/\/tea\/chai\.md:\nTwelve cloves\n\n/);
  const told = ['tea/chai.pdf', 'tea/mint.md', 'audio/wav', 'image/png', structuredContent.data];
  // Comparing the missing ones with an empty list makes a failure name them.
  expect(told.filter((text) => !result.includes(text))).toEqual([]);
  expect(result).not.toMatch(/JVBE|UklG/);
});

// The third column is what remains to be told. With `2` beside two members, both numbers stay,
// since only their names tell them apart. `Poured` is a string that was already told, so just
// `cups` is left.
test.each([
  [['{"cups":2}'], { cups: 2 }],
  [['3'], { result: 3 }],
  [['Pour slowly.'], { content: 'Pour slowly.' }],
  [['chai', 'mint'], { result: ['chai', 'mint'] }],
  [['{"cups":2}', '{"cups":3}'], { result: [{ cups: 2 }, { cups: 3 }] }],
  [['2'], { cups: 2, spoons: 2 }, '{\n  "cups": 2,\n  "spoons": 2\n}'],
  [['Poured'], { cups: 2, message: 'Poured' }, '{\n  "cups": 2\n}'],
])('what stands in %j and again in %j is told once', async (texts, structuredContent, ...more) => {
  const content = texts.map((text) => ({ type: 'text', text }));
  expect(await readToolResult({ content, structuredContent })).toEqual({
    result: [...texts, ...more].join('\n\n'),
  });
});
