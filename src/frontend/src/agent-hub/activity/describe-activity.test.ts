import { expect, test } from 'vitest';
import type { ActivityEntry } from '#shared/agents/agent-activity.js';
import { groupActivity } from './describe-activity.js';

const visit = (method: string, path: string, fields: Partial<ActivityEntry> = {}) =>
  ({
    timestamp: path,
    method,
    path,
    query: {},
    clientId: 'claude-code-laptop',
    actor: 'llm-agent',
    ...fields,
  }) as ActivityEntry;

test('requests are told in words, and the same ones on end as one', () => {
  const entries = [
    visit('GET', '/api/memory-search', { query: { query: 'tides' } }),
    visit('GET', '/api/memory/search', { query: { q: 'tides' } }),
    visit('POST', '/api/decisions/log', { clientId: 'cursor-office-pc' }),
    visit('GET', '/api/something/new', { clientId: null, actor: 'external-ai' }),
    visit('DELETE', '/api/something/new', { clientId: 'My own script' }),
    visit('POST', '/api/command-channel/execute', { clientId: 'codex-mcp-client' }),
    visit('POST', '/api/get-document-chunks'),
  ];
  const told = groupActivity(entries).map(({ who, deed, subject, entries }) => [
    who,
    deed,
    subject,
    entries.length,
  ]);
  expect(told).toEqual([
    ['Claude Code', 'searched your memories', 'tides', 2],
    ['Cursor, office pc', 'noted a decision', '', 1],
    ['A program', 'looked something up', '', 1],
    ['My own script', 'changed something', '', 1],
    ['Codex', 'worked in your window', '', 1],
    ['Claude Code', 'read in your documents', '', 1],
  ]);
});
