/*
 * Runs both Cursor importers against a test home and reads the results back through a new
 * `MemoryManager`. The log test imports one growing log four times, so its steps build on each
 * other and their order matters. The Markdown test finds its own memories by the tag `sea`, since
 * both tests store into the same home.
 */
import { appendFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { MemoryManager } from '#store/memory-manager.js';
import { openTestHome, toJsonLines } from '../test-home.js';
import { importCursorLogs } from './cursor-logs.js';
import { importCursorMarkdown } from './cursor-markdown.js';

const { home, read, write } = await openTestHome();

/**
 * Leaves out the seeded note, which serves only as a known text.
 */
async function listTexts(): Promise<string[]> {
  const memories = await new MemoryManager().getMemories();
  return memories.filter(({ type }) => type === 'cursor_chat').map(({ content }) => content);
}

test('each turn of a log is remembered once, also when the log was read while it was written', async () => {
  const turn = (content: string) => ({ role: 'user', content, timestamp: '2026-01-01T00:00:00.000Z' });
  // Differs from the logged turn in case and spacing, so only a comparison of normalised texts can
  // match the two.
  await write(
    'kestrelbay/memories/Cursor/imported/old.jsonl',
    toJsonLines([{ id: 'x', type: 'note', content: 'Known  already' }]),
  );
  const workspaces = [{ workspaceId: 'w1', folderPath: 'C:\\code\\boat' }];
  await write('logs/workspaces_index.json', JSON.stringify(workspaces));
  // Two whole turns, a blank line with a Windows ending, and a third turn cut off in the middle of
  // a key.
  const log = await write(
    'logs/w1/all_turns_chronological.jsonl',
    `${toJsonLines([turn('Ahoy, ö'), turn('known ALREADY ')])}\r\n{"role":"user","con`,
  );
  const rootDir = join(home, 'logs');
  expect(await importCursorLogs({ rootDir })).toBe(1);
  // The torn line lies beyond the offset, so the log is read again, but no whole turn is found in
  // it.
  expect(await importCursorLogs({ rootDir })).toBe(0);
  await appendFile(log, `tent":"Half"}\n${toJsonLines([turn('New')])}`);
  // The appended text completes `Half` and adds `New`. The `ö` before them takes two bytes, so an
  // offset counted in characters would start too early.
  expect(await importCursorLogs({ rootDir })).toBe(2);
  expect(await importCursorLogs({ rootDir })).toBe(0);
  expect(await listTexts()).toEqual(['Ahoy, ö', 'Half', 'New']);
  expect(await read('kestrelbay/memories/Cursor/imported/boat.jsonl')).toContain(
    '["source:cursor","cursor_workspace:w1","speaker:user","model:unknown","project:boat"]',
  );
  const projects = await new MemoryManager().getActiveProjects();
  expect(projects).toMatchObject([{ name: 'boat', workspaceIds: ['w1'], sources: ['cursor'] }]);
  await expect(importCursorLogs({ rootDir: join(home, 'none') })).rejects.toThrow('log root not found');
});

test('an exported chat is remembered message by message', async () => {
  const path = await write(
    'chat.md',
    'Exported\n**User**\r\nHow deep?\n\n**cursor** (model=x)\nTwo fathoms, says model=gpt-5.\n**User**\n\n**User**\nThanks',
  );
  // Of four headers three count, as the third has no text. The extra tag ` Sea ` is trimmed and
  // put in lower case, and `cursor` is not doubled.
  expect(await importCursorMarkdown(path, { extraTags: [' Sea ', 'cursor'], defaultModel: 'm' })).toBe(3);
  const memories = (await new MemoryManager().getMemories()).filter(({ tags }) => tags?.includes('sea'));
  expect(memories.map(({ content, tags }) => [content, tags?.join(' ')])).toEqual([
    ['Exported\nHow deep?', 'speaker:user cursor sea model:m'],
    ['Two fathoms, says model=gpt-5.', 'speaker:assistant cursor sea model:gpt-5.'],
    ['Thanks', 'speaker:user cursor sea model:m'],
  ]);
  await expect(importCursorMarkdown(join(home, 'none.md'))).rejects.toThrow('File not found: ');
});
