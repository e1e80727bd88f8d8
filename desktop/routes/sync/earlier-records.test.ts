import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import { startPhoneSync } from './test-phone.js';

const { server, pairNewPhone } = await startPhoneSync();

test('where earlier versions noted only an id, a second phone loses nothing and brings nothing twice', async () => {
  const text = 'Pills';
  const { id: memoryId } = (await server.post('/keystone/propose', { content: text })).body.keystone;
  const page = { profileId: 'tester', domain: 'Journal', title: text, content: text };
  const { id: pageId } = (await server.post('/notebook/pages', page)).body;
  const item = { id: 'old', status: 'open', createdAt: '2026-12-01T08:00:00.000Z', source: 'manual' };
  const ledger = [
    { domain: 'conversations', id: memoryId },
    { domain: 'journal', id: 'old', pageId },
    { domain: 'todos', id: 'old' },
    { domain: 'ideas', id: 'old' },
    { domain: 'todos', id: 'deleted' },
  ];
  const write = (name: string, content: string) => writeFile(join(server.profileDir, name), content);
  await mkdir(join(server.profileDir, 'sync'), { recursive: true });
  await write('sync/applied-records.jsonl', ledger.map((line) => `${JSON.stringify(line)}\n`).join(''));
  await write('todos.json', JSON.stringify([{ ...item, text }]));
  await write('ideas.json', JSON.stringify([{ ...item, summary: text }]));

  const phone = await pairNewPhone();
  const countNew = async (said: string) => {
    const { results } = (
      await phone.push({
        conversations: [{ id: memoryId, content: said, conversationTitle: said }],
        journal: [{ id: 'old', title: said, body: said }],
        todos: [
          { op: 'add', id: 'old', text: said },
          { op: 'add', id: 'deleted', text: 'Gone' },
        ],
        ideas: [{ op: 'add', id: 'old', text: said }],
      })
    ).body;
    return Object.values<JsonRecord>(results).map(({ written, applied }) => written ?? applied);
  };
  expect(await countNew(text)).toEqual([0, 0, 0, 0]);
  expect(await countNew('Flowers')).toEqual([1, 1, 1, 1]);
  expect(await countNew('Flowers')).toEqual([0, 0, 0, 0]);
  const { todos } = (await server.get('/todos')).body;
  expect(todos.map((todo: JsonRecord) => todo.text).sort()).toEqual(['Flowers', 'Pills']);
});
