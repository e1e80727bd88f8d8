/*
 * Feeds `explainEnd` the last output of programs that have ended, and compares the sentence it
 * makes of each.
 */
import { expect, test } from 'vitest';
import { explainEnd } from './explain-end.js';

// The 401 row fits the general pattern for three digits too, and gets its own sentence only
// because the narrower pattern stands first. In the `TIDE_KEY` row no pattern fits: stack and
// version lines are dropped, and the last line with “error” is left.
test.each([
  [
    'Fatal error:\n    at async f (file:///a.js:3)\n  [cause]: Error: getaddrinfo ENOTFOUND sea.example {\n    errno: -3008\n  }\n}',
    'sea.example cannot be found. Is the address right, and this computer online?',
  ],
  [
    "npm error 404  'tides@*' is not in this registry.\nnpm error A log is in /x",
    'There is no package “tides”.',
  ],
  ["Error: Cannot find module 'moon'\n    at x\n\nNode.js v20.1.0", 'It needs “moon”, which is not there.'],
  [
    'Ready\nError: TIDE_KEY is missing\n    at start (a.js:1)\n\nNode.js v20.1.0',
    'Error: TIDE_KEY is missing',
  ],
  [
    "Fatal error: SseError: Non-200 status code (404)\n    at f (a.js:1) {\n  code: 404,\n  event: {\n    type: 'error',\n  }\n}",
    'The address answers with error 404. Is it right, and the server up?',
  ],
  [
    "Fatal error: SdkHttpError: no\n  data: { status: 401, text: 'no' }\n}",
    'The server does not let you in. Is its key right?',
  ],
  ['Good bye\n', 'Good bye'],
])('%j is told in one sentence', (lastWords, sentence) => {
  expect(explainEnd(lastWords)).toBe(sentence);
});
