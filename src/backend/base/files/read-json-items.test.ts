/*
 * Feeds JSON texts to the item reader in pieces of a few bytes. One helper cuts the text and
 * gathers what comes out, so a result that hangs on where a piece ends shows as a wrong list or a
 * missing error.
 */
import { expect, test } from 'vitest';
import { type JsonItem, readJsonItems } from './read-json-items.js';

async function read(text: string, chunkLength: number, isScript = false): Promise<JsonItem[]> {
  // Cut by bytes, not characters: at a length of 1, the three bytes of 天 come in three pieces.
  const bytes = Buffer.from(text);
  async function* chunks() {
    for (let start = 0; start < bytes.length; start += chunkLength) {
      yield bytes.subarray(start, start + chunkLength);
    }
  }
  const items: JsonItem[] = [];
  for await (const item of readJsonItems(chunks(), { listKeys: ['items'], isScript })) items.push(item);
  return items;
}

const TRICKY = { 'a"]': ['}', '\\', '\\"', { 天: [',', ':', '😀'] }], b: null };

test.each<[string, JsonItem[]]>([
  [` [${JSON.stringify(TRICKY)} , 5,"x"] `, [{ value: TRICKY }, { value: 5 }, { value: 'x' }]],
  [
    JSON.stringify({ one: TRICKY, two: [] }),
    [
      { key: 'one', value: TRICKY },
      { key: 'two', value: [] },
    ],
  ],
  ['{"version":1,"items":[[1],{}]}', [{ key: 'version', value: 1 }, { value: [1] }, { value: {} }]],
  ['\uFEFF[]', []],
  ['"only a text"', []],
])('reads %s wherever its pieces end', async (text, items) => {
  for (const chunkLength of [1, 2, 7, 1000]) expect(await read(text, chunkLength)).toEqual(items);
});

test('reads what a script assigns', async () => {
  expect(await read('window.YTD.chats.part0 = [{"a": "="}];\n', 5, true)).toEqual([{ value: { a: '=' } }]);
});

// In [1][2] the second list yields no item, and fails only at the end of the text.
test.each(['', 'null', '[1, 2', '[{"a": "', '{"a": 1]', '[1, oops]', '[1][2]', '<html>'])(
  'refuses %j',
  async (text) => {
    await expect(read(text, 3)).rejects.toThrow();
  },
);
