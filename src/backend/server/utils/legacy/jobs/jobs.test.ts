/*
 * Runs the jobs against a temporary home and a fake model provider, whose replies are set before
 * each call and whose requests are kept for inspection. The tests share one memory store, one list
 * of requests and one logs folder, so their order counts. The prompt test, for instance, expects
 * that no identity summary exists yet, and the summarizer test after it writes one.
 */
import { mkdir } from 'node:fs/promises';
import { join } from 'node:path';
import { afterAll, expect, test, vi } from 'vitest';
import { startFakeProvider } from '#desktop/testing/fake-provider.js';
import { MemoryManager } from '#store/memory-manager.js';
import { openTestHome, toJsonLines } from '../test-home.js';
import { runMemorySummarizer } from './memory-summarizer.js';
import { scanProjects } from './project-detector.js';
import { runProjectRoadmap } from './project-roadmap.js';
import { runPromptBuilder } from './prompt-builder.js';
import { runQuoteExtractor } from './quote-extractor.js';

const day = (number: number) => new Date(Date.UTC(2026, 0, number)).toISOString();
const memory = (id: string, rest: object) => ({
  id,
  type: 'note',
  content: id,
  tags: [],
  timestamp: day(1),
  ...rest,
});
/**
 * The title stands third among the tags, which is where the prompt builder looks for it.
 */
const summary = (title: string, date: number) =>
  memory(`s-${title}`, {
    type: 'conversation_summary',
    content: `About ${title}`,
    tags: ['conversation_summary', `conversation:${title}`, title],
    timestamp: day(date),
  });

/**
 * The first memory has 790 + 2 + 100 = 892 characters and so exceeds the summarizer's limit of
 * 800; the second has blank lines and outer spaces to be tidied.
 */
const { home, read, write } = await openTestHome({
  'kestrelbay/memories/global/2026-01.jsonl': toJsonLines([
    memory('goal', { tags: ['goal'], content: `${'x'.repeat(790)}\n\n${'y'.repeat(100)}` }),
    memory('short', { content: ' To\n\n\nsea ', timestamp: day(2) }),
    summary('boats', 9),
    summary('persistent-memory', 3),
    summary('knots!', 4),
  ]),
});
const provider = await startFakeProvider();
afterAll(provider.stop);
vi.stubEnv('OPENAI_API_KEY', 'test-key');
vi.stubEnv('OPENAI_BASE_URL', provider.baseUrls.openai);
// The jobs write their logs below the working directory, so this keeps them inside the temporary
// home.
vi.spyOn(process, 'cwd').mockReturnValue(home);

/** What the model was asked last. */
function lastPrompt(): string {
  // The first message is the system text, the second the prompt.
  const { messages } = provider.requests.at(-1)!.body as { messages: { content: string }[] };
  return messages[1]!.content;
}

test('the newest conversations come first in the prompt', async () => {
  // The dates decide, not the order in the store: boats is from the 9th, knots from the 4th.
  expect((await runPromptBuilder()).prompt).toBe(
    '(no identity summary yet)\n\n## Recent Conversations\n• boats – About boats\n• knots! – About knots!\n• persistent memory – About persistent-memory',
  );
});

test('a summary of the user replaces the last one only when the model wrote one', async () => {
  // A reply of only a space counts as no text. The job must then fail before it writes the log
  // file.
  provider.reply(' ');
  await expect(runMemorySummarizer()).rejects.toThrow('without a text');
  await expect(read('logs/memory-summary.txt')).rejects.toThrow('ENOENT');
  provider.reply(' Loves the sea. ');
  expect(await runMemorySummarizer()).toEqual({
    summary: 'Loves the sea.',
    outputPath: join(home, 'logs/memory-summary.txt'),
  });
  expect(await new MemoryManager().getIdentitySummary()).toBe('Loves the sea.');
  const lines = lastPrompt();
  // The cut at 800 leaves 790 x, the two line breaks and 8 y. A text that is cut keeps its blank
  // line, unlike the short one below.
  expect(lines.startsWith(`[note] ${'x'.repeat(790)}\n\n${'y'.repeat(8)}...\n[conversation_summary]`)).toBe(
    true,
  );
  // This memory is chosen for its tag and again as one of the newest, yet may appear only once.
  expect(lines.match(/x{790}/g)).toHaveLength(1);
  expect(lines).toContain('[note] To\nsea');
});

test('quotes are asked for and kept', async () => {
  provider.reply('"To sea"');
  expect((await runQuoteExtractor()).quotes).toBe('"To sea"');
  expect(lastPrompt()).toMatch(/\n\nBegin now:\nEntry 1 \[.+\]\n/);
  expect(await read('logs/quotes.md')).toBe('"To sea"');
});

test('projects are guessed from what was talked about', async () => {
  const getConversationSummaries = async () => ({
    'kestrelbay plans': 'the memory  system',
    'Boat: Knots': 'bowline',
    'boat knots!': 'reef',
    '?!': 'kestrelbays',
  });
  const found = await scanProjects({ getConversationSummaries });
  // The first conversation speaks for two projects, one by its title and one by its recap, where
  // two spaces still match. Both boat titles shorten to the same id and so share a candidate. The
  // title "?!" leaves an empty id, and "kestrelbays" in its recap fails the rule's word boundary.
  expect(found.map(({ id, confidence, signals }) => [id, confidence, signals.length])).toEqual([
    ['kestrelbay', 0.9, 1],
    ['memory-app', 0.9, 1],
    ['', 0.5, 1],
    ['boat-knots', 0.5, 2],
  ]);
});

test('a project has one roadmap, which is always the latest', async () => {
  const folder = join(home, 'boat');
  // The innermost folder lies below the two levels that the snapshot shows.
  await mkdir(join(folder, 'src', 'deep', 'deeper'), { recursive: true });
  await write('boat/src/hull.ts', '');
  const store = new MemoryManager();
  await store.upsertProject({ id: 'boat', name: 'Boat', folder });
  // Stored out of order, so that a limit of two must keep the 2nd and 3rd by date, the older one
  // first. The line break and the 300 dots show that each memory is put on one line and shortened.
  for (const number of [3, 1, 2]) {
    const content = `step\n${number} ${'.'.repeat(300)}`;
    await store.addMemory({ type: 'note', content, timestamp: day(number), projectId: 'boat' });
  }
  for (const text of ['First plan', 'Second plan']) {
    provider.reply(text);
    await runProjectRoadmap('boat', { maxMemories: 2 });
    expect(await read('boat/project-roadmap.md')).toBe(text);
  }
  provider.reply('');
  await expect(runProjectRoadmap('boat')).rejects.toThrow('without a text');
  expect(await read('boat/project-roadmap.md')).toBe('Second plan');

  // Three requests were made in this test, the last one with an empty reply, so the third from the
  // end belongs to the first plan.
  const firstPrompt = JSON.stringify(provider.requests.at(-3)!.body);
  expect(firstPrompt).toMatch(
    /PROJECT: Boat\\nDESCRIPTION: n\/a\\n---\\nMEMORIES:\\n• [^•]+ step 2 \.+…\\n• [^•]+ step 3 /,
  );
  expect(firstPrompt).toContain('src/\\n  deep/\\n  hull.ts');
  // A new manager reads what was really stored. The second run replaced the content of the first
  // and left its tags.
  const roadmaps = (await new MemoryManager().getMemories()).filter(({ type }) => type === 'project_roadmap');
  expect(roadmaps).toMatchObject([{ content: 'Second plan', tags: ['project:boat', 'roadmap'] }]);
  await expect(runProjectRoadmap('none')).rejects.toThrow('Project none not found in active_projects');
});
