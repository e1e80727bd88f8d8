/*
 * Exercises SurfaceContextManager against a real test store and a clock that moves only when told.
 * Each test opens a profile with given memories, asks for the context or its text, and checks what
 * was chosen, how it reads, and when it is reused, updated, rebuilt or loaded from disk. Ages are
 * counted back from one fixed start, so the expected labels and orders are exact.
 */
import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { createTestClock } from '#base/clock/clock.js';
import type { MemoryEntry } from '../records/memory-entry.js';
import { createTestStore, toLines } from '../test-store.js';
import { SurfaceContextManager } from './surface-context-manager.js';

const MINUTE_MS = 60_000;
const DAY_MS = 24 * 60 * MINUTE_MS;
const START_MS = Date.UTC(2026, 0, 1);

const store = createTestStore();

/**
 * The content doubles as the id, so a test can delete a memory by its text and tell entries apart
 * by what they say. Fields come last and override the defaults; the type `note` earns no points of
 * its own in the scoring.
 */
function memoryOf(content: string, ageDays: number, fields: Partial<MemoryEntry> = {}): MemoryEntry {
  const timestamp = new Date(START_MS - ageDays * DAY_MS).toISOString();
  return { id: content, timestamp, type: 'note', content, ...fields };
}

async function open(...memories: MemoryEntry[]) {
  const { basePath, memory, write } = await store.open({ 'global/2026-01.jsonl': toLines(...memories) });
  const clock = createTestClock(START_MS);
  // Shares the store and the clock with whatever restart() makes, so that only what a manager
  // keeps in memory is lost between the two.
  const surface = new SurfaceContextManager(memory, { clock });
  /** Another life of the application over the same profile. */
  const restart = () => new SurfaceContextManager(memory, { clock });
  return {
    basePath,
    memory,
    write,
    clock,
    surface,
    restart,
    file: join(basePath, '..', 'surface-context.json'),
  };
}

/**
 * Asks through getSurfaceContext, so the call itself may bring the picture up to date.
 */
const workingMemory = async (surface: SurfaceContextManager) =>
  (await surface.getSurfaceContext()).userProfile.workingMemory.map(({ content }) => content);

/**
 * A project record carries its data as JSON in its content. Its timestamp is always one day old;
 * only last_updated differs and decides the order.
 */
const project = (id: string, last_updated: string): MemoryEntry => ({
  ...memoryOf(JSON.stringify({ id, name: id.toUpperCase(), last_updated }), 1, { type: 'project_metadata' }),
});

test('the picture is drawn from what the user wrote and did', async () => {
  const { surface, file } = await open(
    memoryOf('I develop kestrel nests and used nest_tool on 2025 kestrel days', 2, {
      type: 'journal_entry',
      tags: ['project:nests'],
    }),
    memoryOf('While using nest_tool in 2025 I did some research', 3, { tags: ['speaker:user'] }),
    memoryOf('Talked about tides, tides and harbours', 4, {
      type: 'conversation_summary',
      tags: ['conversation:by-the-sea'],
    }),
    memoryOf('Nobody should be reminded of this', 1, { tags: ['dream:archived', 'project:past'] }),
    project('nests', '2025-10-01T00:00:00.000Z'),
    project('boats', '2025-12-01T00:00:00.000Z'),
  );
  // Two notions of project meet here: the identity names nests, the one tagged on a live memory,
  // while the current project is boats, which has the later last_updated. Six records are stored,
  // but the archived one is left out of the totals, and its project tag out of the project count.
  const context = await surface.getSurfaceContext();
  expect(context).toMatchObject({
    userProfile: {
      identity: 'User profile: developer, researcher. Currently working on: nests.',
      recentProjects: [{ id: 'boats', name: 'BOATS' }, { id: 'nests' }],
      keyPreferences: [{ category: 'tool_usage', preference: 'Frequently uses nest_tool', confidence: 0.2 }],
    },
    activeSession: {
      currentProject: 'boats',
      conversationThread: { id: 'by the sea', keyTopics: ['tides', 'talked', 'about', 'harbours'] },
      contextHints: expect.arrayContaining(['2025', 'kestrel', 'nests']),
    },
    metadata: { version: '1.0.0', memoryStats: { totalEntries: 5, recentEntries: 5, projectCount: 1 } },
  });
  // Of equally frequent words, numbers come first.
  expect(context.activeSession.contextHints[0]).toBe('2025');
  // This word occurs only in the archived memory, so the whole picture is searched for a trace of
  // it.
  expect(JSON.stringify(context)).not.toContain('reminded');
  // Asking for the picture has also saved it, complete and unchanged.
  expect(JSON.parse(await readFile(file, 'utf8'))).toEqual(context);
});

test('an empty store gives a picture, too, and a known identity is never stored twice', async () => {
  const { surface, memory } = await open();
  // Without the m flag, `$` matches only at the very end. The pattern thus also proves that no
  // other heading follows the identity.
  expect(await surface.getContextString()).toMatch(
    /^## User Identity\nUser profile: Active researcher [^\n]*$/,
  );
  await memory.updateIdentitySummary('Ada, who keeps kestrels');
  expect((await surface.refresh()).userProfile.identity).toBe('Ada, who keeps kestrels');
  // The builder looks for an identity_profile record before it adds one, so exactly one must be
  // there after the refresh.
  expect(await memory.countByType('identity_profile')).toBe(1);
});

test('a request costs no more than its moment asks for', async () => {
  const { surface, memory, clock, write } = await open(memoryOf('First', 1), memoryOf('Secret', 1));
  const first = await surface.getSurfaceContext();
  await write('global/2026-02.jsonl', toLines(memoryOf('Second', 0)));
  // One memory is added and one deleted behind the manager's back, so a later answer shows whether
  // the store was read again.
  await memory.deleteEntriesBatch(['Secret']);

  await clock.advance(4 * MINUTE_MS);
  // toBe compares the object itself: after 4 minutes the same picture is handed out, without an
  // update.
  expect(await surface.getSurfaceContext()).toBe(first);

  // Exactly at the limit, an update still does: it takes in the new memories and leaves the counts.
  for (const minutes of [6, 30]) {
    // The first step ends 10 minutes after the build, the second exactly 30 minutes after that
    // update. Second comes first because it is less than a day old, which earns 8 points against 5
    // for First. Secret is gone although the old picture held it.
    await clock.advance(minutes * MINUTE_MS);
    expect(await workingMemory(surface)).toEqual(['Second', 'First']);
    expect((await surface.getSurfaceContext()).metadata.memoryStats.totalEntries).toBe(2);
  }
  await write('global/2026-03.jsonl', toLines(memoryOf('Third', 0)));
  // One minute more than the step before, and the picture is built anew, which shows in the
  // recounted total.
  await clock.advance(31 * MINUTE_MS);
  expect((await surface.getSurfaceContext()).metadata.memoryStats.totalEntries).toBe(3);

  // Somebody corrects the computer's clock.
  await write('global/2026-04.jsonl', toLines(memoryOf('Fourth', 0)));
  // The saved time now lies in the future. The picture must not pass for a recent one for a whole
  // day, so it is built anew.
  await clock.advance(-DAY_MS);
  expect((await surface.getSurfaceContext()).metadata.memoryStats.totalEntries).toBe(4);
});

test('a restart takes over the recent picture of this profile, and nothing else', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  const { surface, clock, restart, file } = await open(memoryOf('Mine', 1));
  const context = await surface.getSurfaceContext();
  const stranger = await open(memoryOf('Theirs', 1));
  expect(await stranger.surface.loadSurfaceContextFromDisk()).toBeNull();

  // On disk the limit is stricter than in memory: 29 minutes are accepted, exactly 30 are not. A
  // new manager is made each time, so nothing can come from memory.
  await clock.advance(29 * MINUTE_MS);
  expect(await restart().loadSurfaceContextFromDisk()).toEqual(context);
  await clock.advance(MINUTE_MS);
  expect(await restart().loadSurfaceContextFromDisk()).toBeNull();

  // Dated to the present, so that the second text is refused for its missing parts and not for its
  // age. The first is not even complete JSON.
  const lastUpdated = new Date(clock.now()).toISOString();
  for (const text of ['{"userProfile"', JSON.stringify({ metadata: { lastUpdated } })]) {
    await writeFile(file, text);
    expect(await restart().loadSurfaceContextFromDisk()).toBeNull();
  }
});

test('a picture that cannot be saved is answered all the same', async () => {
  const { memory, file } = await open(memoryOf('Mine', 1));
  // An ordinary file now stands where the path below needs a folder, so every attempt to save
  // fails.
  await writeFile(file, '');
  const surface = new SurfaceContextManager(memory, { surfaceContextPath: join(file, 'context.json') });
  expect(await workingMemory(surface)).toEqual(['Mine']);
});

test('one busy week or source does not fill the working memory, but what is pinned always comes in', async () => {
  // All of one age and without a source tag, so nothing but the limits on a week or source can
  // hold them back.
  const many = Array.from({ length: 40 }, (_, place) => memoryOf(`Note ${place} of a busy week`, 3));
  const pinned = Array.from({ length: 8 }, (_, place) =>
    memoryOf(`Pin ${place} of that week`, 3, { tags: ['pinned'] }),
  );
  const older = memoryOf('Note of a calm week', 40);
  const notes = await workingMemory((await open(...many, older)).surface);
  // Seven means that six of the forty busy notes came in beside the calm one.
  expect(notes).toHaveLength(7);
  expect(notes).toContain('Note of a calm week');
  // Eight pins exceed those six and still all come in, with no plain note beside them. They share
  // one timestamp and tie in points, so their stored order is kept.
  expect(await workingMemory((await open(...many, ...pinned)).surface)).toEqual(
    pinned.map(({ content }) => content),
  );
});

test('what was said to another assistant comes before notes of the same week', async () => {
  const notes = Array.from({ length: 8 }, (_, place) => memoryOf(`Note ${place} of that week`, 3));
  // Slightly older than the notes, so being newer cannot put it first. Its type is not among the
  // listed conversation types either; it has to be recognised as imported talk.
  const imported = memoryOf('Said to another assistant', 3.1, {
    type: 'claude_conversation',
    tags: ['speaker:assistant', 'source:claude'],
  });
  expect((await workingMemory((await open(...notes, imported)).surface))[0]).toBe(imported.content);
});

test('memories of every age are chosen from, old ones fill up, and none comes twice', async () => {
  const old = Array.from({ length: 130 }, (_, place) => memoryOf(`${place} years of habits`, 100 + place));
  // Same time and content under another id, so only a comparison by content can find the
  // duplicate.
  const repeated = { ...old[0]!, id: 'again' };
  const { surface } = await open(repeated, ...old);
  const { userProfile, metadata } = await surface.getSurfaceContext(false, { randomizeSelection: true });
  // All records are older than 90 days, an age whose own share is just 12 of the 120 places; the
  // rest must be filled from the later rounds. The choice is random, so only size and uniqueness
  // are checked.
  expect(userProfile.workingMemory.length).toBeGreaterThan(6);
  expect(new Set(userProfile.workingMemory.map(({ content }) => content)).size).toBe(
    userProfile.workingMemory.length,
  );
  // The statistics count stored records, so the repeated one is included: 130 + 1.
  expect(metadata.memoryStats).toMatchObject({ totalEntries: 131, recentEntries: 0 });
});

test('the present conversation is not told what it has just said', async () => {
  const { surface, file } = await open(
    memoryOf('Just said', 0, { tags: ['graph:g1'] }),
    memoryOf('Long ago', 50),
  );
  const context = await surface.getSurfaceContext(false, { excludeCurrentGraph: 'g1' });
  expect(context.userProfile.workingMemory.map(({ content }) => content)).toEqual(['Long ago']);
  // A picture made for one conversation must not be saved, or others would later miss what was
  // left out of it.
  await expect(readFile(file)).rejects.toThrow('ENOENT');

  await surface.refresh();
  // The ordinary picture holds the memory, and the next request leaves it out only while
  // rendering. 50 days are 7 full weeks, hence 7w.
  expect(await surface.getContextString()).toContain('Just said [0m ago]');
  expect(await surface.getContextString({ excludeCurrentGraph: 'g1' })).toContain(
    '## Working Memory\nLong ago [7w ago]',
  );
  // With the only memory filtered out, the heading stays and a sentence takes the place of the
  // list.
  const { surface: onlyCurrent } = await open(memoryOf('Just said', 0, { tags: ['graph:g1'] }));
  expect(await onlyCurrent.getContextString({ excludeCurrentGraph: 'g1' })).toContain(
    'No relevant historical context (current conversation excluded)',
  );
});

// The default limit is 200, so a stop must lie beyond position 120. First a full stop at 150 is
// used. Then the one at 100 is too early, and the space at 180 serves instead. Last, the only
// space is at 100, so the text is cut hard at 200.
test.each([
  { content: `${'a'.repeat(150)}. ${'b '.repeat(60)}`, shown: `${'a'.repeat(150)}.` },
  {
    content: `${'a'.repeat(100)}.${'b'.repeat(79)} ${'c'.repeat(70)}`,
    shown: `${'a'.repeat(100)}.${'b'.repeat(79)}...`,
  },
  { content: `${'a'.repeat(100)} ${'b'.repeat(149)}`, shown: `${'a'.repeat(100)} ${'b'.repeat(99)}...` },
])('a long memory ends where a reader would stop: $shown', async ({ content, shown }) => {
  const { surface } = await open(memoryOf(content, 1));
  // Without metadata no age follows the text, so the line can be compared as a whole.
  const text = await surface.getContextString({ includeMetadata: false });
  expect(text.split('## Working Memory\n')[1]?.split('\n')[0]).toBe(shown);
});

// Pairs on both sides of a change of unit: 59 and 60 minutes, 6 days 23 hours and 7 days. Weeks
// are the largest unit, so 400 days read as 57 weeks.
test.each([
  [59, '59m ago'],
  [60, '1h ago'],
  [7 * 24 * 60 - 60, '6d ago'],
  [7 * 24 * 60, '1w ago'],
  [400 * 24 * 60, '57w ago'],
])('%i minutes ago reads "%s"', async (minutes, label) => {
  const { surface } = await open();
  expect(surface.getMemoryAge(new Date(START_MS - minutes * MINUTE_MS).toISOString())).toBe(label);
});
