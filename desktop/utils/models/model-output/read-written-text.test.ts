import { expect, test } from 'vitest';
import { readWrittenText } from './read-written-text.js';

test.each([
  ['Here is the draft you asked for:\n\n# High water\n\nText', '# High water\n\nText'],
  ['Sure! Here’s your article:\n\n---\n\n```markdown\n# High water\n```\n', '# High water'],
  ['```md\nHere is the revised version:\nText\n```', 'Text'],
  [
    'Of course — I’ve written the post.\n\n# Tides\n\nText\n\n---\n\nLet me know if you’d like a shorter version!',
    '# Tides\n\nText',
  ],
  ['Here is the new version.\n\n## Why', 'Here is the new version.\n\n## Why'],
  ['Text\n\nLet me know if you sail, too!', 'Text\n\nLet me know if you sail, too!'],
  ['Here is what you need:\n\n- a boat', 'Here is what you need:\n\n- a boat'],
  ['```sh\nls\n```', '```sh\nls\n```'],
  ['```\na\n```\n\nText\n\n```\nb\n```', '```\na\n```\n\nText\n\n```\nb\n```'],
])('%j is read as %j', (answer, text) => expect(readWrittenText(answer)).toBe(text));
