import { expect, test } from 'vitest';
import { readWrittenText } from './read-written-text.js';
import { requireWrittenText } from './require-written-text.js';

test.each([
  ['Here is the draft you asked for:\n\n# High water\n\nText', '# High water\n\nText'],
  ['Sure! Here’s your article:\n\n---\n\n```markdown\n# High water\n```\n', '# High water'],
  ['```md\nHere is the revised version:\nText\n```', 'Text'],
  [
    'Of course — I’ve written the post.\n\n# Tides\n\nText\n\n---\n\nLet me know if you’d like a shorter version!',
    '# Tides\n\nText',
  ],
  ['Here is the bio: Anna sails.', 'Anna sails.'],
  ['**Hier ist dein Profil:**\n```\nAnna segelt.', 'Anna segelt.'],
  ['```markdown\nAnna sails.\n\nShe rows.', 'Anna sails.\n\nShe rows.'],
  ['Text\n\n```sh\nls', 'Text\n\n```sh\nls'],
  ['Here is the new version.\n\n## Why', 'Here is the new version.\n\n## Why'],
  ['Text\n\nLet me know if you sail, too!', 'Text\n\nLet me know if you sail, too!'],
  ['Here is what you need:\n\n- a boat', 'Here is what you need:\n\n- a boat'],
  ['```sh\nls\n```', '```sh\nls\n```'],
  ['```\na\n```\n\nText\n\n```\nb\n```', '```\na\n```\n\nText\n\n```\nb\n```'],
])('%j is read as %j', (answer, text) => expect(readWrittenText(answer)).toBe(text));

test.each([
  '{}',
  '```json\n{"bio": null}\n```',
  'I cannot do that.',
  "I'm sorry, but I can't write about private persons.",
  'Es tut mir leid, das kann ich nicht schreiben.',
  '抱歉，我无法提供帮助。',
])('%j is no text to be stored', (answer) =>
  expect(() => requireWrittenText(answer)).toThrow('did not write'),
);

test.each([
  "I can't write a line without coffee, so I sail.",
  'Unfortunately, winter comes.',
  'Anna sails.',
  '',
])('%j is stored', (text) => expect(requireWrittenText(text)).toBe(text));
