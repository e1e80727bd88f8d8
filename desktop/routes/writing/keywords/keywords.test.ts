/*
 * Runs the keyword routes against a test server on which the model and the keyword service give
 * scripted answers. Model replies are queued and used up in order, while keyword answers are
 * looked up by phrase when a request arrives. Requests to the keyword service are recorded, so
 * tests can check what was sent, or that nothing was. The settings are shared by the tests, and
 * only the key is put back before each.
 */
import { beforeEach, expect, test } from 'vitest';
import { startWriting } from '../writing-test-server.js';

const writing = await startWriting();
const { provider, createPiece, post, web, settings } = writing;

const KEY = 'semrush-secret';
const HEADINGS = 'Keyword;Search Volume;CPC;Competition\r\n';
/** What the service answers for each seed, in both reports. */
let answers: Record<string, string> = {};
let asked: URLSearchParams[] = [];

beforeEach(() => {
  provider.reset();
  settings.semrushApiKey = KEY;
  answers = {};
  asked = [];
  // Reads the answers at the time of the request, so a test can set them after this hook has run.
  // A seed without an answer gets the service's reply for nothing found.
  web['/'] = (query) => {
    asked.push(query);
    return { body: answers[query.get('phrase')!] ?? 'ERROR 50 :: NOTHING FOUND' };
  };
});

test('seeds become phrases that people search for, each once', async () => {
  // Numbers that are missing or unreadable become 0, the line without a phrase is dropped, and
  // 'tide table' from the second seed loses to the first.
  answers = {
    tides: `${HEADINGS}Tide Table;1000;0.5;0.25\r\ntide app;;x;\r\n;5;5;5\r\n`,
    moon: `${HEADINGS}tide table;7;7;7\nmoon phases;9000;1.20;0.9\n`,
    odd: 'ERROR 40 :: MANDATORY PARAMETER MISSING',
  };
  const { body } = await post('/content/semrush/suggest', {
    seeds: [' tides ', '', 'moon', 'odd', 'none'],
    database: 'mobile-us-long',
    limit: 99,
  });
  expect(body).toEqual({
    suggestions: [
      { phrase: 'moon phases', volume: 9000, cpc: 1.2, competition: 0.9 },
      { phrase: 'Tide Table', volume: 1000, cpc: 0.5, competition: 0.25 },
      { phrase: 'tide app', volume: 0, cpc: 0, competition: 0 },
    ],
    seeds: ['tides', 'moon', 'odd', 'none'],
    noDataSeeds: ['odd', 'none'],
    fetchErrors: ['Seed "odd" (broad): Semrush error 40', 'Seed "odd" (related): Semrush error 40'],
    database: 'mobile-us-long',
  });
  // Both reports of a seed start together, so either type may come first. The database is cut to 8
  // characters here, though the answer repeats it whole, and the limit of 99 became 50.
  expect([...asked[0]!]).toEqual([
    ['type', expect.stringMatching(/^phrase_(fullsearch|related)$/)],
    ['phrase', 'tides'],
    ['database', 'mobile-u'],
    ['export_columns', 'Ph,Nq,Cp,Co'],
    ['display_limit', '50'],
    ['key', KEY],
  ]);
});

test.each([
  [{ seeds: [], keyword: 'tides' }, {}, 400, /^Provide at least one seed/],
  [{ keyword: 'tides' }, { semrushApiKey: ' ' }, 503, /^No Semrush API key/],
  [{ seeds: ['fine', 'tides'] }, {}, 502, /^Invalid Semrush API key/],
])('%j with %j is answered %i', async (request, changes, status, error) => {
  Object.assign(settings, changes);
  // The rows for 'fine' are lost once the next seed meets the wrong key.
  answers = { fine: `${HEADINGS}a;1;1;1`, tides: 'ERROR 120 :: WRONG KEY' };
  expect(await post('/content/semrush/suggest', request)).toEqual({
    status,
    body: { error: expect.stringMatching(error) },
  });
});

test('the service reads no address that the user wants masked', async () => {
  settings.redactPII = true;
  const { body } = await post('/content/semrush/suggest', { seeds: ['tides ann@example.org'] });
  // The hook does not reset this, so it is undone before an expectation can fail and leave it on
  // for later tests.
  settings.redactPII = false;
  expect(body.seeds).toEqual(['tides ann@example.org']);
  expect(asked.map((query) => query.get('phrase'))).toEqual(Array(2).fill('tides [redacted-email]'));
});

test('seeds come in the number that was asked for, without names out of the brief', async () => {
  const { id } = await createPiece({
    title: 'Why TideWatch helps',
    brief: { audience: 'Sailors who know Helmsman' } as never,
  });
  // Four seeds are wanted, from 4.9. Two come first, then the top-up repeats one in capitals and
  // brings three new ones, of which two fit. The filter drops the first two afterwards.
  provider.reply('Here: ["tide-watch app", "Helmsman, explained"]');
  provider.reply('["TIDE-WATCH APP", "tide table", "moon phases", "too many"]');
  expect((await post('/content/semrush/extract-seeds', { pieceId: id, seedCount: 4.9 })).body).toEqual({
    seeds: ['tide table', 'moon phases'],
    droppedSeeds: [
      { seed: 'tide-watch app', reason: 'contains forbidden term "tide-watch"' },
      { seed: 'Helmsman, explained', reason: 'contains forbidden term "helmsman,"' },
    ],
    forbiddenNouns: ['TideWatch', 'Helmsman'],
    originalSeeds: ['tide-watch app', 'Helmsman, explained', 'tide table', 'moon phases'],
  });
});

test.each([
  ['The Best Coffee Grinders for Small Kitchens in 2026', 'coffee grinder'],
  ['Die besten Kaffeemühlen für kleine Küchen', 'kaffeemühlen test'],
  ['How our SEO works', 'seo tools'],
])('the subject of %j is no brand', async (title, seed) => {
  // The three titles are spared for different reasons: the long words all have capitals, the text
  // is German, or the word is an acronym.
  const { id } = await createPiece({ title });
  provider.reply(JSON.stringify([seed]));
  const { body } = await post('/content/semrush/extract-seeds', { pieceId: id, seedCount: 1 });
  expect(body).toMatchObject({ seeds: [seed], forbiddenNouns: [] });
});

test('a primary keyword is chosen among phrases that the piece does not have yet', async () => {
  const { id } = await createPiece({ title: 'tides', targetKeyword: 'Tide Table' });
  // Volumes run from 100 down to 89, so phrase 3 has 97. The row put before them, with 9999, is
  // the piece's own target and must not be offered.
  const rows = Array.from({ length: 12 }, (_, index) => `phrase ${index};${100 - index};1;0.5`);
  answers = { tides: `${HEADINGS}tide table;9999;1;1\n${rows.join('\n')}` };
  const suggest = async () =>
    (await post('/content/semrush/suggest-primary', { pieceId: id, seedCount: 1 })).body;
  provider.reply('["tides"]');
  // Only phrases from the list count: the capital is forgiven, while the invented phrase and the
  // bare number are ignored.
  provider.reply('[{"keyword": "Phrase 3", "rationale": "fits"}, {"keyword": "made up"}, 7]');
  expect(await suggest()).toEqual({
    candidates: [{ phrase: 'phrase 3', volume: 97, cpc: 1, competition: 0.5, rationale: 'fits' }],
    seeds: ['tides'],
    droppedSeeds: [],
    noDataSeeds: [],
    fetchErrors: [],
    narrowSearch: '',
  });
  expect(writing.readLastPrompt()).toContain('1. phrase 0 — vol 100, cpc $1.00, competition 50%');

  provider.reply('["tides"]');
  // The seeds still come, but the ranking call fails. Ten of the twelve phrases are then offered
  // by volume, without a rationale.
  provider.fail(401);
  const unranked = await suggest();
  expect(unranked.rankingFailed).toBe(true);
  expect(unranked.candidates[0]).toMatchObject({ phrase: 'phrase 0', rationale: '' });
  expect(unranked.candidates).toHaveLength(10);

  provider.reply('["unknown"]');
  expect(await suggest()).toMatchObject({ candidates: [], message: expect.stringMatching(/^All 1 seeds/) });
});

test('when only names came, the user hears which', async () => {
  const { id } = await createPiece({ title: 'AnchorWatch' });
  provider.reply('["anchorwatch"]');
  const request = { pieceId: id, seedCount: 1 };
  expect(await post('/content/semrush/suggest-primary', request)).toMatchObject({
    status: 422,
    body: { error: expect.stringContaining('brand names'), seeds: [], forbiddenNouns: ['AnchorWatch'] },
  });
  // A reply without a list makes the extraction itself fail, so the status differs from that of
  // the filter.
  provider.reply('No idea');
  expect(await post('/content/semrush/suggest-primary', request)).toMatchObject({ status: 502 });
  // In both cases the run ended before any keyword lookup.
  expect(asked).toEqual([]);
});
