/*
 * Tests errands through routes on a running test server and by direct calls. `draw` does not end
 * by itself: each call puts its run and the means to finish or fail it into `drawings`, so a test
 * decides when and how an errand ends. `start` asks as a window and gets a 202 at once, `ask` asks
 * as a program whose answer stays open, and `follow` gathers what windows are told. The errands
 * are shared by the tests and only `drawings` is reset, so a test has to end what it began under a
 * name that later ones use.
 */
import { mkdtemp, readdir, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Router } from 'express';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import type { ErrandState, ErrandWords } from '#shared/jobs/errands.js';
import { runAs } from '#store/privacy/audience.js';
import { startTestServer } from '../../../server/test-server.js';
import { runStartedBy } from '../../models/usage-log/started-by-hand.js';
import { onFailure } from '../../system/http/refusal.js';
import { createWindowTopics } from '../../system/window-topics/window-topics.js';
import { createErrands, type ErrandRun } from './errands.js';

const windowTopics = createWindowTopics();
const errands = createErrands({ windowTopics, reloadAnswers() {} });
/** What the draughtsman was asked for, each with what lets him go on. */
let drawings: { run: ErrandRun; finish: (drawing: object) => void; fail: (error: Error) => void }[];
const draw = (_req: unknown, run: ErrandRun) =>
  new Promise<object>((finish, fail) => drawings.push({ run, finish, fail }));
/**
 * The routes differ in what leaving or stopping means. `/sketch` has no name, so nobody can join
 * or follow it; `/chart-for-others` shares its name with `/chart` but runs as a caller from
 * outside.
 */
const api = await startTestServer(
  Router()
    .post('/boat', onFailure({ error: 'No boat' }), errands.route('boat', draw))
    .post('/chart', errands.route('chart', draw, { endsWithPart: true, forCallerAlone: true }))
    .post(
      '/sketch',
      errands.route(() => null, draw, { forCallerAlone: true }),
    )
    .post(
      '/chart-for-others',
      (_req, _res, next) => runAs('outside', next),
      errands.route('chart', draw, { forCallerAlone: true }),
    ),
);

/** As a window does, which does not wait. */
async function start(path: string) {
  const count = drawings.length;
  const { status } = await api.request(path, { method: 'POST', headers: { Prefer: 'respond-async' } });
  expect(status).toBe(202);
  // True if the request began a drawing of its own, false if it joined a running one.
  return drawings.length > count;
}

/** As other programs do. */
async function ask(path: string, init?: RequestInit) {
  const answer = api.request(path, { ...init, method: 'POST' });
  // Expects exactly one drawing, so this has to be the first request of a test that reaches
  // `draw`.
  await vi.waitFor(() => expect(drawings).toHaveLength(1));
  // Wrapped in an object, as an async function that returned the bare promise would wait for the
  // answer, which comes only after the test has finished the drawing.
  return { answer };
}

/** All that a window which follows the errand is told from now on. */
function follow(name: string): (Partial<ErrandState> | null)[] {
  const heard: (Partial<ErrandState> | null)[] = [];
  // The present state is heard at once, so tests can read the first item right after following.
  windowTopics.follow(`errands/${name}`, (state) => heard.push(state as ErrandState | null));
  return heard;
}

beforeEach(() => {
  drawings = [];
});

test('an errand goes on without its window, runs once, and waits with its end for whoever comes back', async () => {
  const { answer } = await ask('/boat');
  // Both requests have no body and so the same wish, which is why the second joins.
  expect(await start('/boat')).toBe(false);
  drawings[0]!.run.report('the mast');
  const heard = follow('boat');
  expect(heard).toMatchObject([{ status: 'running', progress: 'the mast' }]);
  drawings[0]!.finish({ sails: 2 });
  expect(await (await answer).json()).toEqual({ sails: 2 });
  expect(heard.at(-1)).toMatchObject({ status: 'done', result: { sails: 2 }, isSeen: false });

  // A result given here takes the place of the kept one: two sails become one.
  errands.markSeen('boat', { sails: 1 });
  expect(follow('boat')).toMatchObject([{ result: { sails: 1 }, isSeen: true }]);
});

test('windows read along while a model writes, until they have the whole text', async () => {
  const read = () => {
    let text = '';
    windowTopics.follow('errand-words/boat', (event) => {
      const words = event as ErrandWords;
      // Each event says where its text begins, and what stood from there on is dropped. Start 0
      // replaces everything; start 7 adds after "A boat ", which has seven characters.
      text = text.slice(0, words.start) + words.text;
    });
    return () => text;
  };
  await start('/boat');
  await vi.waitFor(() => expect(drawings).toHaveLength(1));
  const { tellWords } = drawings[0]!.run;
  tellWords!('A bo', true);
  const first = read();
  // The call is made again, after the provider has broken off.
  tellWords!('A boat ', true);
  tellWords!('with sails', false);
  // The first reader has followed since "A bo", the second comes after all words were told; both
  // must have the same text.
  expect([first(), read()()]).toEqual(['A boat with sails', 'A boat with sails']);
  drawings[0]!.finish({ text: 'A boat with sails.' });
  await vi.waitFor(() => expect(follow('boat')).toMatchObject([{ status: 'done' }]));
  // The end alone does not clear the words, even though the result has a full stop more. Only
  // `markSeen` below empties them, for old and new readers alike.
  expect(first()).toBe('A boat with sails');
  errands.markSeen('boat');
  expect([first(), read()()]).toEqual(['', '']);
});

test('who asks for something else is not given the answer of the first', async () => {
  const { answer } = await ask('/boat');
  // Another body is another wish. A program waits for its own answer, so its work can run aside,
  // without the name.
  const other = api.post('/boat', { sails: 3 });
  await vi.waitFor(() => expect(drawings).toHaveLength(2));
  const headers = { Prefer: 'respond-async', 'Content-Type': 'application/json' };
  const window = await api.request('/boat', { method: 'POST', headers, body: '{"sails":4}' });
  // A window would follow "boat" by name and find the first one's result there, so it is refused
  // instead.
  expect(window.status).toBe(409);
  drawings[0]!.finish({ sails: 2 });
  drawings[1]!.finish({ sails: 3 });
  expect(await (await answer).json()).toEqual({ sails: 2 });
  expect(await other).toMatchObject({ body: { sails: 3 } });
  // What ran aside leaves no trace under the name: the result is still that of the first request.
  expect(follow('boat')).toMatchObject([{ result: { sails: 2 } }]);
});

test('a failure is told in the words that a request would have had', async () => {
  const { answer } = await ask('/boat');
  drawings[0]!.fail(new Error('the ink is dry'));
  const { status } = await answer;
  const body = await (await answer).json();
  expect({ status, body }).toEqual({ status: 500, body: { error: 'No boat', details: 'the ink is dry' } });
  // Windows are told the same status and body as the waiting program, with the error text that
  // `onFailure` gives for this route.
  expect(follow('boat')).toMatchObject([{ status: 'failed', failure: { status, body } }]);
});

test('what was stopped counts as never begun, unless its part is of use', async () => {
  for (const name of ['boat', 'chart']) {
    // The boat that failed in the test before is not joined; a new one begins.
    expect(await start(`/${name}`)).toBe(true);
    const heard = follow(name);
    errands.stop(name);
    // Stopping only aborts the signal. The errand stays in this state until its work has settled,
    // here by `finish`.
    expect(heard.at(-1)).toMatchObject({ status: 'stopping' });
    const { run, finish } = drawings.at(-1)!;
    expect(run.signal.aborted).toBe(true);
    finish({ half: name });
    await vi.waitFor(() => expect(heard.at(-1)?.status).not.toBe('stopping'));
  }
  // The chart route sets `endsWithPart`, so its half is kept as a result. The boat's half is
  // thrown away.
  expect(follow('boat')).toEqual([null]);
  expect(follow('chart')).toMatchObject([{ status: 'done', result: { half: 'chart' } }]);
});

test('who starts while the last one still ends has a new one', async () => {
  await start('/boat');
  errands.stop('boat');
  const answer = api.request('/boat', { method: 'POST' });
  // Answering another request gives the one above time to reach its route. Without it, the next
  // line could hold merely because nothing had arrived yet.
  await api.get('/');
  expect(drawings).toHaveLength(1);
  drawings[0]!.finish({ sails: 1 });
  // The second drawing begins only once the stopped one has settled.
  await vi.waitFor(() => expect(drawings).toHaveLength(2));
  drawings[1]!.finish({ sails: 2 });
  expect(await (await answer).json()).toEqual({ sails: 2 });
});

test('a failure that nobody waits for is told to windows alone, after a stop too', async () => {
  await start('/boat');
  errands.stop('boat');
  // Called directly, so no request takes up the rejection. The stopped errand is still ending at
  // this point.
  void errands.run('boat', () => Promise.reject(new Error('No wood')));
  drawings[0]!.finish({});
  // Vitest itself fails at a rejection that nobody has handled.
  await vi.waitFor(() => expect(follow('boat')).toMatchObject([{ status: 'failed' }]));
});

test.each([
  ['/boat', false],
  ['/chart', true],
  ['/sketch', true],
])('a program that leaves %s unanswered has given it up: %j', async (path, isGivenUp) => {
  const leaving = new AbortController();
  const { answer } = await ask(path, { signal: leaving.signal });
  leaving.abort();
  await expect(answer).rejects.toThrow();
  // Gives the server time to notice the closed connection, which matters most where the signal
  // must stay as it is.
  await api.get('/');
  const { run, finish } = drawings[0]!;
  if (isGivenUp) await vi.waitFor(() => expect(run.signal.aborted).toBe(true));
  else expect(run.signal.aborted).toBe(false);
  // Otherwise the boat, which nobody has stopped, would still be running when a later test asks
  // for it.
  finish({});
});

test('a program outside that leaves gives up its own work, and not that of the user', async () => {
  const leaving = new AbortController();
  const { answer } = await ask('/chart-for-others', { signal: leaving.signal });
  await start('/chart');
  // Two drawings under one name show that the window has not joined the work from outside.
  await vi.waitFor(() => expect(drawings).toHaveLength(2));
  leaving.abort();
  await expect(answer).rejects.toThrow();
  await vi.waitFor(() => expect(drawings[0]!.run.signal.aborted).toBe(true));
  expect(drawings[1]!.run.signal.aborted).toBe(false);
  for (const { finish } of drawings) finish({});
});

test('what the application has taken along when it was closed is told at each start until it was seen', async () => {
  const profileDir = await mkdtemp(join(tmpdir(), 'errands-'));
  onTestFinished(() => rm(profileDir, { recursive: true }));
  const desk: string[] = [];
  // Each call stands for a start of the application: the new errands know of the earlier ones only
  // through the profile folder.
  const open = () => {
    const errands = createErrands({ windowTopics, reloadAnswers() {}, getProfileDir: () => profileDir });
    return {
      ...errands,
      writeLetter: errands.keepHalves('letter', {
        async store(place: string, half) {
          // Adds at each call, so a half that was stored again at the second start would show up
          // twice in `letters`.
          desk.push(half);
          return place;
        },
        // A copy, so that a later push cannot change an answer already given.
        answer: async (place, _half, problem) => ({ place, letters: [...desk], problem }),
      }),
      /** Nobody but a window keeps it. */
      writeMemo: errands.keepHalves('memo', { answer: async (_place, half, problem) => ({ half, problem }) }),
    };
  };
  const restart = async () => {
    const next = open();
    // Has to be done before anything is read, as it turns the notes of the last run into ends.
    await next.endUnfinished();
    return next;
  };
  const killed = open();
  const tellWords = () => {};
  // Work that never settles, like that of a process which was killed in the middle.
  const never = () => new Promise<object>(() => {});
  // Only what the user has started is told after a restart; `nightly` is begun outside this call
  // for comparison.
  runStartedBy('user', () => {
    void killed.run('scan', never);
    void killed.run('letter', (run) =>
      killed.writeLetter('the desk', { ...run, tellWords }, (onText) => {
        // `true` begins the text and `false` adds to it, so the half is "Dear Anna".
        onText!('Dear ', true);
        onText!('Anna', false);
        return never();
      }),
    );
    void killed.run('half a memo', (run) =>
      killed.writeMemo('', { ...run, tellWords }, (onText) => {
        onText!('- Buy', true);
        return never();
      }),
    );
    void killed.run('memo', (run) =>
      killed.writeMemo('', { ...run, tellWords }, async (onText) => {
        onText!('- Buy', true);
        // This one did finish, but nobody has seen it, so its whole result is told instead of the
        // half.
        return { whole: '- Buy milk' };
      }),
    );
    void killed.run('walk', async () => ({}));
  });
  // It comes again by itself.
  void killed.run('nightly', never);
  // The notes are written in the background; a restart before they are complete would find less.
  // The two lookaheads accept the texts in any order.
  await vi.waitFor(async () => {
    const notes = await readdir(join(profileDir, 'unfinished', 'errands'));
    const texts = notes.map((name) => readFile(join(profileDir, 'unfinished', 'errands', name), 'utf8'));
    expect((await Promise.all(texts)).join()).toMatch(/(?=.*Dear Anna)(?=.*milk)/);
    expect(notes).toHaveLength(4);
  });

  const names = ['scan', 'letter', 'half a memo', 'memo'];
  // Twice, as being told once must not use up a note that nobody has marked as seen.
  for (let starts = 0; starts < 2; starts++) {
    const next = await restart();
    expect(names.map(next.read)).toMatchObject([
      { status: 'failed', isSeen: false },
      { result: { place: 'the desk', letters: ['Dear Anna'], problem: expect.stringContaining('is kept') } },
      { result: { half: '- Buy', problem: expect.stringMatching(/finished\.$/) } },
      { result: { whole: '- Buy milk' } },
    ]);
    // `walk` had ended without `keepHalves`, and `nightly` was not the user's, so neither is told.
    expect([next.read('walk'), next.read('nightly')]).toEqual([null, null]);
  }
  const seen = await restart();
  for (const name of names) seen.markSeen(name);
  // Marking as seen is what removes the notes, and that too takes a moment.
  await vi.waitFor(async () => expect(await readdir(join(profileDir, 'unfinished', 'errands'))).toEqual([]));
});

test('programs outside neither join what the user has asked for, nor are they joined', async () => {
  const work = vi.fn(async () => ({}));
  const users = errands.run('letter', () => new Promise(() => {}));
  // The user's errand never ends, so this await would hang if the call had joined it.
  await runAs('outside', () => errands.run('letter', work));
  expect(work).toHaveBeenCalledOnce();
  // The outside work is done by now, yet the name still shows the user's errand as running.
  expect(follow('letter')).toMatchObject([{ status: 'running' }]);
  expect(users).toBeInstanceOf(Promise);
});
