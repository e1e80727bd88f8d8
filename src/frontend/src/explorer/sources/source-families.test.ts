/*
 * Checks how a memory's type and tags become a source name, a badge and a place among the folders,
 * and how folder names are read. The cases are plain records and made-up folders, so neither store
 * nor server is needed.
 */
import { expect, test } from 'vitest';
import { folderDisplayName, sourceDisplayName } from '#lib/words/source-names.js';
import { memorySourceLabel } from '#shared/memory/source-families.js';
import { describeType } from '../records/memory-type-badge.js';
import { locateRecord } from './locate-record.js';

// Each row holds a type, a tag, the expected source and the expected badge. Without a source tag
// the type decides, and "Other" is the last resort. The `constructor` row guards the lookups in
// tables: every object inherits that name, yet it must count as an unknown word.
test.each([
  ['chat', 'source:ChatGPT_web', 'ChatGPT', 'conversation'],
  ['conversation', 'source:lumora', 'Lumora', 'conversation (Kestrelbay)'],
  ['chat', 'source:lumora-global', 'Lumora chat', 'conversation (Lumora)'],
  ['conversation', 'source:my boat log', 'My Boat Log', 'conversation'],
  ['claude_code_conversation', 'speaker:user', 'Claude Code', 'conversation'],
  ['ingested_document', 'sea', 'Other', 'document'],
  ['constructor', 'source:constructor', 'Constructor', 'constructor'],
])('a %s with the tag %s is from %s and called %s', (type, tag, family, badge) => {
  const record = { type, tags: ['2026', tag] };
  expect(sourceDisplayName(memorySourceLabel(record))).toBe(family);
  expect(describeType(record)).toBe(badge);
});

test('folders have the names that users know', () => {
  expect(
    ['ChatGPT', 'Claude Code', 'ingested-documents', 'Lumora-global', 'my_old-notes'].map(folderDisplayName),
  ).toEqual(['ChatGPT', 'Claude Code', 'Documents', 'Lumora chat', 'My Old Notes']);
});

// Kestrelbay lists "source" first, but "conversations" wins by the order of preference in
// `locateRecord`. "Tide Tables.pdf" finds its folder because both names shrink to "tidetablespdf".
// No place is expected for a notebook page, even with a known source, nor for grok, which has no
// folder here.
test.each([
  [{ type: 'conversation', tags: ['source:claude-code'] }, 'Claude Code/imported'],
  [{ type: 'conversation', tags: ['source:kestrelbay'] }, 'Kestrelbay/conversations'],
  [{ type: 'chunk', tags: ['source_document:Tide Tables.pdf'] }, 'ingested-documents/tide_tablespdf'],
  [{ type: 'keystone' }, 'Keystone/global'],
  [{ type: 'notebook_page', tags: ['source:kestrelbay'] }, undefined],
  [{ type: 'conversation', tags: ['source:grok'] }, undefined],
])('%j lies in %s', (record, place) => {
  const sources = [
    { name: 'Claude Code', subfolders: ['converted', 'imported'], fileCount: 1 },
    { name: 'Kestrelbay', subfolders: ['source', 'conversations'], fileCount: 1 },
    { name: 'Keystone', subfolders: ['global'], fileCount: 1 },
    { name: 'ingested-documents', subfolders: ['letters', 'tide_tablespdf'], fileCount: 1 },
  ];
  const ray = locateRecord({ content: '', ...record }, sources);
  expect(ray ? `${ray.source}/${ray.subfolder}` : undefined).toBe(place);
});
