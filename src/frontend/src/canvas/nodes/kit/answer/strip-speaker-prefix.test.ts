import { expect, test } from 'vitest';
import { stripSpeakerPrefix } from './strip-speaker-prefix.js';

test.each([
  ['[2025-03-14T09:26:53Z] [Claude]: Hello', 'Hello'],
  ['[2025-03-14 09:26+01:00] [9:26 PM] [ai] Hello', 'Hello'],
  ['I asked [Claude] for it', 'I asked [Claude] for it'],
  ['[GPT] '.repeat(6), '[GPT] '],
])('%j', (text, stripped) => expect(stripSpeakerPrefix(text)).toBe(stripped));
