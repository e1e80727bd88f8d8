import { expect, test } from 'vitest';
import { buildProvenancePrefixLine } from '#shared/chat/provenance-line.js';
import {
  buildSkipLogEntry,
  isAiAuthored,
  isLumoraAuthored,
  isUserAuthored,
  shouldFeedLumoraIdentity,
} from './provenance.js';

test.each([
  ['user', 'user'],
  ['', 'user'],
  [null, 'user'],
  [{ content: 'From before sources were kept' }, 'user'],
  [{ source: 'user' }, 'user'],
  ['external-ai', 'user'],
  ['lumora-orchestrator', 'Lumora'],
  [{ source: 'lumora-orchestrator' }, 'Lumora'],
  ['external-mcp', 'AI'],
  ['mcp-agent', 'AI'],
  ['auto-extracted', 'AI'],
  [{ source: 'unknown-ai' }, 'AI'],
])('%j was written by: %s', (authored, author) => {
  expect(isUserAuthored(authored)).toBe(author === 'user');
  expect(isAiAuthored(authored)).toBe(author !== 'user');
  expect(isLumoraAuthored(authored)).toBe(author === 'Lumora');
  expect(shouldFeedLumoraIdentity(authored)).toBe(author !== 'AI');
});

test.each([
  ['mcp-agent', ' Ada ', '[This message was authored by an MCP agent, not by Ada.]'],
  ['auto-extracted', ' ', '[This message was authored by the system (auto-extraction), not by the user.]'],
  ['toString', null, '[This message was authored by an AI agent (source: toString), not by the user.]'],
])('the line for %s names its author', (source, userName, line) => {
  expect(buildProvenancePrefixLine(source, userName)).toBe(line);
});

test('skipped content is logged in one form, and only its beginning', () => {
  const at = expect.stringMatching(/^\d{4}-\d\d-\d\dT/);
  expect(buildSkipLogEntry({ system: 'dreams', contentPreview: 'x'.repeat(500), originId: 'm1' })).toEqual({
    at,
    system: 'dreams',
    reason: 'ai-authored',
    source: 'unknown',
    contentPreview: 'x'.repeat(180),
    originId: 'm1',
  });
  expect(buildSkipLogEntry({})).toEqual({ at, system: 'unknown', reason: 'ai-authored', source: 'unknown' });
});
