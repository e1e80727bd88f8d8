/*
 * Tests the steps around the model calls on plain values: statements and keystones are cut into
 * batches and written as prompts, and the answers are parsed back into findings or a verdict.
 * Other cases cover which findings still deserve a proposal and which keystones are due for a
 * check. No model is called, and the present day is passed in where it matters, so the results
 * don't depend on when the tests run.
 */
import { expect, test } from 'vitest';
import { DAY_MS } from '#shared/values/durations.js';
import { buildSweepPrompt, parseSweepFindings, prepareSweepBatches } from './contradiction-sweep.js';
import { buildCheckinPrompt, parseCheckinVerdict, selectExpiringKeystones } from './expiry-checkin.js';
import { filterAlreadyProposed } from './filter-already-proposed.js';

const keystone = (id: string, fields: object = {}) => ({ id, content: `Claim ${id}`, ...fields });
/**
 * 81 is one more than a batch holds, so the last keystone spills into a second one. Each id equals
 * its place counted from 1, so a number in an answer can be compared directly with the id it led
 * to.
 */
const NUMBERS = Array.from({ length: 81 }, (_, place) => `${place + 1}`);
const KEYSTONES = NUMBERS.map((id) => keystone(id));

test('every keystone is compared with every statement, in calls of a bearable size', () => {
  // The superseded and the empty keystone must not count: 83 go in, 81 are batched.
  const keystones = [...KEYSTONES, keystone('old', { status: 'superseded' }), { id: 'empty', content: '' }];
  const statements = Array.from({ length: 121 }, () => ({ content: 'I moved' }));
  const sizes = prepareSweepBatches(keystones, statements).map(({ activeKeystones, userStatements }) => [
    activeKeystones.length,
    userStatements.length,
  ]);
  // Each group of keystones meets each group of statements. 81 split into 80 and 1, 121 into 120
  // and 1, which makes four calls.
  expect(sizes).toEqual([
    [80, 120],
    [80, 1],
    [1, 120],
    [1, 1],
  ]);
  expect(prepareSweepBatches(keystones, null)).toEqual([]);
});

test('the model sees numbers, kinds and dates, and long statements cut', () => {
  // The limit is 280 characters with the ellipsis included, so 281 letters become 279 and the "…".
  // The line break must go, or one statement would look like two lines of the list.
  const statements = [
    { content: `${'a'.repeat(281)}`, timestamp: '2026-05-01T10:00:00Z' },
    { content: 'two\n lines' },
  ];
  const { user } = buildSweepPrompt([keystone('x', { category: 'rule' }), keystone('y')], statements);
  expect(user.split('\n')).toEqual([
    'KEYSTONES (numbered):',
    '1. [rule] Claim x',
    '2. [general] Claim y',
    '',
    'RECENT STATEMENTS BY THE PERSON:',
    `- [2026-05-01] ${'a'.repeat(279)}…`,
    '- [undated] two lines',
  ]);
  expect(buildCheckinPrompt(keystone('x'), []).user).toMatch(/PERSON:\n\(none found\)$/);
});

const finding = (number: unknown, fields: object = {}) => ({
  keystone: number,
  revised_claim: ' Lives  in Cork ',
  evidence_quote: 'I moved to Cork',
  ...fields,
});

test('a finding needs a keystone of the list, a claim and a quote; the first five count', () => {
  // The list runs from 1 to 81, so 0 and 82 lie just outside it at either end.
  const unusable = [0, 82, 2.5, null, true, 'two'].map((number) => finding(number));
  // The string '3' is read as the number 3 and is then a duplicate of the first finding.
  const usable = [3, '3', 4, 5, 6, 7, 8, 9].map((number) => finding(number));
  const list = [...unusable, finding(1, { evidence_quote: ' ' }), 'x', ...usable];
  const { findings, ...counts } = parseSweepFindings(
    `Here they are: ${JSON.stringify(list)} Done.`,
    KEYSTONES,
  );
  expect(findings.map((each) => each.keystone.id)).toEqual(['3', '4', '5', '6', '7']);
  expect(findings[0]).toMatchObject({ revisedClaim: 'Lives in Cork', evidence: { date: null } });
  // Six unusable numbers, one blank quote, the bare 'x', the repeated 3, and 8 and 9 beyond the
  // limit of five make 11.
  expect(counts).toEqual({ dropped: 11, parseFailed: false });
});

test.each([
  ['', false],
  ['Nothing to report.', true],
  ['I cannot tell, see [1].', true],
])('the answer %j holds no list', (answer, parseFailed) => {
  expect(parseSweepFindings(answer, KEYSTONES)).toEqual({ findings: [], dropped: 0, parseFailed });
});

test('what waits or was declined is not proposed again, unless the user has said something since', () => {
  const nowMs = Date.parse('2026-06-01');
  const daysAgo = (days: number) => new Date(nowMs - days * DAY_MS).toISOString();
  const said = (id: string, date: string | null = null) => ({
    keystone: keystone(id),
    evidence: { quote: 'I moved', date },
  });
  // The first proposal has no evidence date to be newer than, so even a finding of 30 May is held
  // back. The second lets through only what was said after 1 April: the same day or no date is not
  // enough.
  const pending = [{ supersedes: 'in-this-run' }, { supersedes: 'waits', evidence: { date: '2026-04-01' } }];
  // 89 and 91 days lie on either side of the time for which a denial counts. The one 89 days old
  // yields only to a later statement, and a date in the future, such as 2099, is not accepted as
  // one.
  const denied = [
    { supersedes: 'denied', deletedAt: daysAgo(89) },
    { supersedes: 'long-ago', deletedAt: daysAgo(91) },
    { supersedes: 'no-time', deletedAt: null },
  ];
  const findings = [
    said('in-this-run', '2026-05-30'),
    said('waits'),
    said('waits', '2026-04-01'),
    said('waits', '2026-04-02'),
    said('denied', '2099-01-01'),
    said('denied', '2026-05-01'),
    said('long-ago'),
    said('no-time'),
  ];
  expect(filterAlreadyProposed(findings, pending, denied, nowMs)).toEqual([
    findings[3],
    findings[5],
    findings[6],
    findings[7],
  ]);
});

test('the three that are overdue the longest are checked', () => {
  const due = (id: string, stale_after: unknown, status = 'active') => keystone(id, { stale_after, status });
  // 'replaced' has the oldest date, but its status rules it out. 'b' and 'c' share a day and come
  // out in the order given.
  const keystones = [
    due('today', '2026-05-04'),
    due('tomorrow', '2026-05-05'),
    due('b', '2026-05-02'),
    due('a', '2026-05-01'),
    due('c', '2026-05-02'),
    due('replaced', '2026-01-01', 'superseded'),
    due('never', null),
  ];
  expect(selectExpiringKeystones(keystones, '2026-05-04').map(({ id }) => id)).toEqual(['a', 'b', 'c']);
});

// A code fence around the JSON is tolerated, but the verdict must match exactly: in capitals it
// falls back to 'unclear', as prose does.
test.each([
  ['```json\n{"verdict": "contradicted", "revised_claim": "Lives in Cork"}\n```', 'contradicted'],
  ['{"verdict": "CONTRADICTED"}', 'unclear'],
  ['I cannot tell.', 'unclear'],
])('%j is judged %s', (answer, verdict) => {
  expect(parseCheckinVerdict(answer)).toMatchObject({ verdict, evidence: { quote: '', date: null } });
});
