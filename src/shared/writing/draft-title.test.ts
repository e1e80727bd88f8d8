/*
 * Checks that a title is found in a draft and can be replaced there without touching the rest. The
 * tables pair a writing type and a draft with the title to read, or with the draft once a new
 * title is set. The last test joins both functions, so that escaped signs survive the round trip.
 */
import { expect, test } from 'vitest';
import { extractTitleFromDraft, withDraftTitle } from './draft-title.js';

// Only press releases fall back on bold or plain lines. The unmarked case passes over the embargo
// line, `Short` with 5 of the 10 characters needed, the dateline, and the line with a sentence
// break.
test.each([
  ['blog', '```sh\n# install\n```\n\n# Use `npm`\n\nText', 'Use `npm`'],
  ['blog', 'Intro\n\n<h1 class="x">A <em>new</em>\nday</h1>', 'A new\nday'],
  ['blog', '<h1>Run `npm` &amp; rest</h1>', 'Run `npm` & rest'],
  ['blog', '**Bold line**\n\nA first line without a heading', null],
  ['blog', '# **The _new_ [harbour](https://a.org/b_(c))** *opens*, 2*3*4', 'The new harbour opens, 2*3*4'],
  ['blog', '# *How* $K_m\\,\\%$ and $V_m$ differ', 'How $K_m\\,\\%$ and $V_m$ differ'],
  ['blog', '# 比2023年**增长**12%, my_new_box_', '比2023年增长12%, my_new_box_'],
  ['blog', '# What `__init__(**a)` in **my_box_2** does', 'What `__init__(**a)` in my_box_2 does'],
  ['press_release', '**Bold**\n\n# Headline', 'Headline'],
  ['press_release', '**The *Marlow* sails for \\*free\\***\n\nText', 'The Marlow sails for *free*'],
  [
    'press_release',
    '**FOR IMMEDIATE RELEASE**\n\n**AUSTIN, TX — March 3, 2026 —**\n\n**Acme opens**\n\nText',
    'Acme opens',
  ],
  [
    'press_release',
    'EMBARGOED UNTIL noon\nShort\nLYON, Rhône — March 3, 2026 — Acme opens\nIt is here. Come in\nAcme opens a shop in Lyon',
    'Acme opens a shop in Lyon',
  ],
  ['blog', `# ${'x'.repeat(400)}`, 'x'.repeat(300)],
] as const)('the title of a %s: %j', (writingType, draft, title) => {
  expect(extractTitleFromDraft(draft, writingType)).toBe(title);
});

test.each([
  ['blog', '# Old\n\nText', '# New\n\nText'],
  ['blog', '```\n# a comment\n```\n\n# Old', '```\n# a comment\n```\n\n# New'],
  ['blog', '<h1 class="x"><b>Old</b></h1><p>Text</p>', '<h1 class="x">New</h1><p>Text</p>'],
  ['press_release', 'FOR IMMEDIATE RELEASE\n\n**Old**\n\nText', 'FOR IMMEDIATE RELEASE\n\n**New**\n\nText'],
  ['press_release', 'A first line of the text', '# New\n\nA first line of the text'],
  ['blog', 'Text', '# New\n\nText'],
  ['blog', '', ''],
] as const)('the new title of a %s: %j', (writingType, draft, titled) => {
  expect(withDraftTitle(draft, ' New ', writingType)).toBe(titled);
  // Setting the same title again changes nothing, because the heading found already reads `New`;
  // the empty draft gets no heading at all.
  expect(withDraftTitle(titled, 'New', writingType)).toBe(titled);
});

test('signs that the editor has escaped belong to the title as they are', () => {
  const draft = '# snake\\_case \\*new\\*\n';
  expect(extractTitleFromDraft(draft, 'blog')).toBe('snake_case *new*');
  expect(withDraftTitle(draft, 'snake_case *new*', 'blog')).toBe(draft);
  // Unescaped, the stars would be read as emphasis and vanish from the title.
  expect(extractTitleFromDraft(withDraftTitle('Text', 'The *new* one', 'blog'), 'blog')).toBe(
    'The *new* one',
  );
});
