import { expect, test } from 'vitest';
import { explainEnd } from './explain-end.js';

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
  ['Good bye\n', 'Good bye'],
])('%j is told in one sentence', (lastWords, sentence) => {
  expect(explainEnd(lastWords)).toBe(sentence);
});
