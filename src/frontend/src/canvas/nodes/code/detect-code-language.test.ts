/*
 * Covers upper-case endings, names without a dot, a language that was named, and an ending that is
 * also an inherited object property.
 */
import { expect, test } from 'vitest';
import { detectCodeLanguage } from './detect-code-language.js';

test.each([
  ['', 'src/App.TSX', 'typescript'],
  ['', 'Dockerfile', 'dockerfile'],
  ['text', 'a.ts', 'text'],
  ['auto', 'notes', 'plaintext'],
  [undefined, 'a.constructor', 'plaintext'],
])('language %j of %j', (language, path, found) => expect(detectCodeLanguage(language, path)).toBe(found));
