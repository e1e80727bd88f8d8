import { expect, test } from 'vitest';
import { parseModelJson } from './parse-model-json.js';

test.each([
  ['{"a":1}', { a: 1 }],
  ['Here you are:\n```json\n{"a":[1]}\n```\nAnything else?', { a: [1] }],
  ['The answer is {"a":{"b":2}}, I think.', { a: { b: 2 } }],
  ['Ideas: [{"a":1},{"a":2}]', [{ a: 1 }, { a: 2 }]],
  ['The only idea: [{"a":1}]', [{ a: 1 }]],
  ['As said in [1]: {"a":[1]}', { a: [1] }],
  ['```js\nconst code = 1;\n``` then {"a":3}', { a: 3 }],
  ['```json\n{"draft":"Run:\\n```sh\\nls\\n```"}\n```', { draft: 'Run:\n```sh\nls\n```' }],
  ['Here:\n```json\n{"draft":"```sh\\nls\\n```"}\n```\nAnd {this} too.', { draft: '```sh\nls\n```' }],
  ['Sorry, I cannot do that.', undefined],
])('reads %j', (text, value) => {
  expect(parseModelJson(text)).toEqual(value);
});
