/*
 * Checks that summaries, memos and insights leave and return with the memories they were made
 * from. Each test opens a store on a few lines of records, changes some of them through the
 * memory's own calls, and compares what `getMemories` lists before and after. Tagging a record as
 * archived and deleted can be undone by taking both tags off, while deleting or forgetting it is
 * for good. The last test covers session summaries, which are told anew from what remains instead
 * of leaving at once.
 */
import { expect, test } from 'vitest';
import { createTestStore, toLines } from '../test-store.js';
import { ARCHIVED_TAG, DELETED_TAG } from './memory-entry.js';

const { open } = createTestStore();
const timestamp = '2026-03-04T10:00:00.000Z';
/**
 * All turns share one conversation, so a summary that names just its canvas counts each of them as
 * a source.
 */
const turn = (id: string, ...tags: string[]) => ({
  id,
  timestamp,
  type: 'conversation',
  content: `User: ${id}\n\nAssistant: Yes`,
  tags: ['conversation:canvas', ...tags],
});
const derived = (id: string, type: string, data: object) => ({ id, timestamp, type, content: id, data });
/**
 * A link runs from the memo to what it covers, so `link('memo', 'secret')` makes `secret` a source
 * of `memo`.
 */
const link = (fromId: string, toId: string) => ({
  id: `${fromId} to ${toId}`,
  timestamp,
  type: 'related_edge',
  content: JSON.stringify({ fromId, toId, reason: 'consolidated_summary' }),
  tags: ['related', 'consolidation'],
});

/**
 * One chain is two steps long: `secret` leads to `memo`, and `memo` to `insight`. `own memo` names
 * no source, and `repeated` is archived without being deleted, so it is still listed.
 */
async function openDerived() {
  const { memory } = await open({
    'a.jsonl': toLines(
      turn('secret'),
      turn('garden'),
      turn('repeated', ARCHIVED_TAG, 'dream:reason:duplicate'),
      derived('summary', 'conversation_summary', { coveredIds: ['secret', 'repeated'] }),
      derived('early summary', 'conversation_summary', { sourceGraphId: 'canvas' }),
      derived('memo', 'memo', { coveredIds: ['garden', 'secret'] }),
      derived('insight', 'daily_insight', { sourceMemoryIds: ['memo'] }),
      derived('garden insight', 'daily_insight', { sourceMemoryIds: ['garden'] }),
      derived('own memo', 'memo', {}),
    ),
  });
  const list = async () => (await memory.getMemories()).map(({ id }) => id);
  return { memory, list, all: await list() };
}

test('what tells of a deleted memory goes with it, and counts for nothing', async () => {
  const { memory, list, all } = await openDerived();
  // A copy of it is kept.
  expect(await memory.deleteEntriesBatch(['repeated'])).toBe(1);
  // `summary` stays although it covers `repeated`: removing an archived copy does not count as a
  // deletion by the user.
  expect(await list()).toEqual(all.filter((id) => id !== 'repeated'));
  const lost: string[] = [];
  memory.onDeleted((deletion) => void lost.push(...(deletion.lost ?? []).map(({ id }) => id)));
  // The count is 1 although five records go, as it leaves out what merely follows.
  expect(await memory.deleteEntriesBatch(['secret'])).toBe(1);
  // Whoever quotes a memo hears of it as well.
  expect(lost.sort()).toEqual(['early summary', 'insight', 'memo', 'secret', 'summary']);
  expect(await list()).toEqual(['garden', 'garden insight', 'own memo']);
});

test('what tells of an archived memory comes back with it', async () => {
  const { memory, list, all } = await openDerived();
  const changesOf = (id: string) => [ARCHIVED_TAG, DELETED_TAG].map((tag) => ({ id, tag }));
  await memory.addTagsBatch([...changesOf('secret'), ...changesOf('garden'), ...changesOf('own memo')]);
  expect(await list()).toEqual(['repeated']);
  await memory.removeTagsBatch(changesOf('secret'));
  // `summary` returns because neither of its sources is deleted now. `memo` and `early summary`
  // still wait for `garden`, and `insight` waits for `memo`.
  expect(await list()).toEqual(['secret', 'repeated', 'summary']);
  await memory.removeTagsBatch(changesOf('garden'));
  // `own memo` was sent to the archive by itself, not because of a source, so no return of another
  // memory brings it back.
  expect(await list()).toEqual(all.filter((id) => id !== 'own memo'));
});

test('a memo of an earlier version is known by its links, which go for good only when it does', async () => {
  const { memory } = await open({
    'a.jsonl': toLines(turn('secret'), turn('garden'), derived('memo', 'memo', {})),
    'b.jsonl': toLines(link('memo', 'secret'), link('memo', 'garden'), link('other memo', 'garden')),
  });
  const list = async () => (await memory.getMemories()).map(({ id }) => id);
  const all = await list();
  const changes = [ARCHIVED_TAG, DELETED_TAG].map((tag) => ({ id: 'secret', tag }));
  await memory.addTagsBatch(changes);
  expect(await list()).not.toContain('memo');
  await memory.removeTagsBatch(changes);
  // The links stayed in place while the memo was archived; through them it is found again here.
  expect(await list()).toEqual(all);
  await memory.forgetEntries(['secret']);
  // Both links of `memo` go, even the one to `garden`, which itself stays.
  expect(await list()).toEqual(['garden', 'other memo to garden']);
});

test('the summary of a session with a coding assistant quotes nothing that is deleted, and keeps the rest', async () => {
  const at = (minute: number) => `2026-03-04T10:0${minute}:00.000Z`;
  const said = (id: string, speaker: string, minute: number, session = 's1') => ({
    id,
    timestamp: at(minute),
    type: 'claude_code_conversation',
    content: `${id}, which is long enough`,
    tags: [`speaker:${speaker}`, 'source:claude-code', `session:${session}`, 'project:-code'],
  });
  const words = (text: string, minute: number) => ({ place: 0, role: 'user', text, timestamp: at(minute) });
  // Both summaries have the same timestamp and project, which marks one session as resumed from
  // the other. So `s2` is checked against the talk of `s1` too, whose secret it quotes.
  const summary = (sessionId: string, passingWords?: object[]) => ({
    id: `summary of ${sessionId}`,
    timestamp: at(0),
    type: 'conversation_summary',
    content: `Session: ${sessionId}\nProject: /code\n\nOpening: The secret, which is long enough`,
    tags: ['source:claude-code', `session:${sessionId}`, 'project:-code'],
    data: { sessionId, passingWords },
  });
  const { memory } = await open({
    'a.jsonl': toLines(
      summary('s1', [
        words('As I said', 1),
        words('Go on', 3),
        words('the secret,  which is long enough', 4),
      ]),
      said('The secret', 'user', 0),
      said('The garden', 'user', 2),
      said('The path', 'assistant', 3),
      said('The weir', 'user', 4),
      // It goes on from the other one, and keeps only what is new.
      summary('s2'),
      said('The pond', 'user', 5, 's2'),
      derived('insight', 'daily_insight', { sourceMemoryIds: ['summary of s1'] }),
    ),
  });
  // Cuts off the session, the project and the empty line, so that the comparison starts at the
  // opening.
  const read = async () =>
    (await memory.getMemories())
      .filter(({ type }) => type === 'conversation_summary')
      .map(({ content }) => content.split('\n').slice(3).join('\n'));
  const hasInsight = async () => (await memory.getMemories()).some(({ id }) => id === 'insight');
  await memory.deleteEntriesBatch(['The weir']);
  // The summary does not quote the weir, so the search ends there and does not reach the insight.
  expect(await hasInsight()).toBe(true);
  const [whole, changes] = [
    await read(),
    [ARCHIVED_TAG, DELETED_TAG].map((tag) => ({ id: 'The secret', tag })),
  ];
  expect(whole.map((text) => text.includes('Opening: The secret'))).toEqual([true, true]);
  const opening = 'Opening: The garden, which is long enough\n\nFinal topic: Go on';
  await memory.addTagsBatch(changes);
  expect(await read()).toEqual([opening, 'Opening: The pond, which is long enough']);
  // The summary stays with a new text, but the insight was made from the one that quoted the
  // secret.
  expect(await hasInsight()).toBe(false);
  await memory.removeTagsBatch(changes);
  expect((await read())[0]).toContain('Opening: The secret, which is long enough');
  await memory.deleteEntriesBatch(['The secret']);
  expect(await read()).toEqual([opening, 'Opening: The pond, which is long enough']);
  const [told] = await memory.getConversation('s1');
  expect(told?.data?.passingWords).toEqual([words('Go on', 3)]);
  const rest = ['The garden', 'The path'].flatMap((id) =>
    [ARCHIVED_TAG, DELETED_TAG].map((tag) => ({ id, tag })),
  );
  await memory.addTagsBatch(rest);
  // Passing words alone do not keep a summary: with no talk of `s1` left, just that of `s2` is
  // listed.
  expect(await read()).toHaveLength(1);
  await memory.removeTagsBatch(rest);
  expect(await read()).toHaveLength(2);
  await memory.deleteEntriesBatch(['The garden', 'The path']);
  expect(await memory.getConversation('s1')).toEqual([]);
});
