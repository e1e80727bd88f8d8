/*
 * Runs whole dream nights against a test server with prepared memories, keystones and model
 * answers, and checks what the audit asks, files, logs and tells the user. Answers are keyed by
 * the feature that asks; one may be a value, an error or a function that acts while the model is
 * supposedly thinking. The questions asked are recorded in order, so the tests can also prove that
 * a call was not made.
 */
import { expect, test } from 'vitest';
import { runAs } from '#store/privacy/audience.js';
import { readIndex } from '../../../knowledge/keystones/keystone-index.js';
import { daysAgo, openDream } from '../dream-test-server.js';

const INDEX = 'memories/Keystone/keystone_index.json';
const SETTINGS = { dreamCycleReflection: false };
const NIGHT = { llmScoring: false };

const keystone = (id: string, content: string, fields: object = {}) => ({
  id,
  content,
  scope: 'global',
  category: 'preference',
  createdAt: daysAgo(99),
  ...fields,
});
/**
 * The added sentence makes each memory longer than the words that a test quotes from it, so quotes
 * have to be found inside the content.
 */
const said = (id: string, content: string, days: number, fields: object = {}) => ({
  id,
  type: 'chat',
  content: `${content} That is what I wanted to say today.`,
  timestamp: daysAgo(days),
  tags: ['speaker:user'],
  ...fields,
});
/**
 * `number` is the place in the prompt's list, counted from 1. The default quote stands in none of
 * the memories here, so unless a test replaces it, all statements shown count as the sources.
 */
const finding = (number: number, claim: string) => ({
  keystone: number,
  revised_claim: claim,
  evidence_quote: 'I have moved.',
  evidence_date: daysAgo(2).slice(0, 10),
  reason: 'They said so.',
});

test('the week is compared with the keystones, and what no longer holds is put to the user', async () => {
  const yesterday = daysAgo(1);
  const dream = await openDream({
    // That was another profile's run, which has read none of these.
    settings: { ...SETTINGS, lastKeystoneAuditAt: yesterday, keystoneAudits: { other: yesterday } },
    memories: [
      said('move', 'I live in Lisbon now.', 2),
      said('old', 'I bought a kayak.', 15),
      said('ahead', 'I sold the kayak.', -300),
      said('model', 'You live in Rome.', 1, { tags: ['speaker:assistant'] }),
      said('agent', 'I am a program.', 1, { tags: ['speaker:user', 'actor:external-mcp'] }),
      {
        id: 'turn',
        type: 'conversation',
        content: 'User: My cat is called Otto.\n\nAssistant: A fine name for a cat.',
        timestamp: daysAgo(1),
      },
    ],
    files: {
      [INDEX]: {
        approved: [
          keystone('home', 'The user lives in Porto.', { sensitivity: 'high' }),
          keystone('tea', 'The user drinks tea.'),
          keystone('gone', 'The user sails.', { status: 'superseded' }),
        ],
        pending: [keystone('p', 'The user drinks coffee.', { supersedes: 'tea', createdAt: yesterday })],
      },
    },
    answers: { 'keystone-audit-sweep': new Error('No credit') },
  });
  // The failed call must not count as a sweep, or the second run below would be skipped by the
  // interval.
  expect((await dream.run(NIGHT)).log).toContain('sweep model call failed (No credit)');
  const { prompt } = dream.questions[0]!;
  // The blank line after number 2 shows that the list ends there: the superseded keystone is not
  // offered to the model.
  expect(prompt).toContain(
    '1. [preference] The user lives in Porto.\n2. [preference] The user drinks tea.\n\n',
  );
  // Two of the six memories remain, the newest first. The others are 15 days old, dated in the
  // future, spoken by the assistant or written by an external program.
  expect(prompt.match(/^- \[.*$/gm)).toEqual([
    expect.stringContaining('My cat is called Otto.'),
    expect.stringContaining('I live in Lisbon now.'),
  ]);

  // One finding for each outcome. The first is filed. The second is suppressed, as the correction
  // of `tea` has been waiting since yesterday and the evidence is two days old, so it tells
  // nothing later. The third points at place 9 of a list of two and is dropped, which is why the
  // log speaks of one suppressed and not two.
  dream.answers['keystone-audit-sweep'] = [
    finding(1, 'The user lives in Lisbon.'),
    finding(2, 'The user drinks milk.'),
    finding(9, 'Nothing'),
  ];
  const { result, log } = await dream.run(NIGHT);
  expect(result.keystoneAudit).toEqual({ proposalsCreated: 1, checkinsDue: 0 });
  expect(log).toContain('1 revision proposal(s) filed (1 suppressed: already pending or recently denied)');
  const { pending } = (await dream.get('/keystone2/list')).body;
  // The prepared correction of `tea` and the new one, which comes first.
  expect(pending).toHaveLength(2);
  expect(pending[0]).toMatchObject({
    content: 'The user lives in Lisbon.',
    supersedes: 'home',
    sensitivity: 'high',
    generatedBy: 'process:contradiction-sweep',
    evidence: { quote: 'I have moved.', detector: 'contradiction-sweep' },
  });
  const notice = { title: 'Keystone Audit', message: '1 revision proposal to review — open Keystones' };
  expect(dream.notifications.getNotifications()).toContainEqual(expect.objectContaining(notice));

  expect((await dream.run(NIGHT)).log).toContain('Phase 6a: skipped (last sweep 0.0d ago, interval 7d)');
  // One question from the failed run and one from the successful run; the third run asked nothing.
  expect(dream.questions).toHaveLength(2);
});

test('of keystones past their date, three are checked a night, and each once a month', async () => {
  const overdue = (id: string, day: string) =>
    keystone(id, `The user is training for race ${id}.`, { stale_after: `2025-01-${day}` });
  // The recent audit holds back the sweep, so the questions recorded in this test come from
  // check-ins alone. The keystones are listed out of order to show that the longest overdue goes
  // first.
  const dream = await openDream({
    settings: { ...SETTINGS, lastKeystoneAuditAt: daysAgo(1) },
    memories: [said('m', 'I gave up training for race A.', 3)],
    files: {
      [INDEX]: {
        approved: [
          overdue('D', '04'),
          overdue('A', '01'),
          overdue('B', '02'),
          overdue('C', '03'),
          keystone('later', 'The user paints.', { stale_after: '2999-01-01' }),
        ],
      },
    },
    answers: {
      'keystone-expiry-checkin': ({ prompt }: { prompt: string }) =>
        prompt.includes('race A."')
          ? {
              verdict: 'contradicted',
              revised_claim: 'The user races no more.',
              evidence_quote: 'I gave up.',
            }
          : 'No idea.',
    },
  });
  // Forces the fallback to the plain search, which the next lines replace: it finds nothing for
  // race C and every memory for the others.
  dream.memoryManager.hybridSearch = () => Promise.reject(new Error('no index'));
  dream.memoryManager.search = async (query: string) =>
    query.includes('race C') ? [] : [...(await dream.memoryManager.getMemories())];
  // A, B and C have their turn this night. A is contradicted, B gets an answer that is no JSON and
  // so counts as unclear, and C has no evidence and costs no question. D is over the cap of three
  // but still counts among the four due; `later` does not.
  const { result, log } = await dream.run(NIGHT);
  expect(result.keystoneAudit).toEqual({ proposalsCreated: 1, checkinsDue: 4 });
  expect(log).toContain('Phase 6b: contradiction proposal filed for expired keystone (A)');
  expect(log).toContain('race B.…" — verdict unclear; awaiting user check-in');
  expect(log).toContain('race C.…" past stale_after — no recent evidence; awaiting user check-in');

  // The second night is left with D. After that, all four have been checked within the month, so
  // the third night has nothing new and must stay silent, although they are still due.
  await dream.run(NIGHT);
  const isTold = () => dream.notifications.getNotifications().some(({ type }) => type === 'keystone_audit');
  expect(isTold()).toBe(true);
  dream.notifications.clearAll();
  await dream.run(NIGHT);
  expect(isTold()).toBe(false);
  // C is missing because it was checked without a question to the model.
  expect(dream.questions.map(({ prompt }) => /race (\w)/.exec(prompt)?.[1])).toEqual(['A', 'B', 'D']);
});

test('the user hears of keystones past their date although the night cannot note that it has checked them', async () => {
  const dream = await openDream({
    settings: { ...SETTINGS, lastKeystoneAuditAt: daysAgo(1) },
    files: { [INDEX]: { approved: [keystone('old', 'The user sails.', { stale_after: '2025-01-01' })] } },
  });
  // Saving the check times fails from here on. The run must still end with a result and a notice,
  // not with undefined.
  dream.settings.changeSettings = () => Promise.reject(new Error('The file is held'));
  expect((await dream.run(NIGHT)).result.keystoneAudit).toEqual({ proposalsCreated: 0, checkinsDue: 1 });
  const notice = { message: '1 keystone due for check-in — open Keystones' };
  expect(dream.notifications.getNotifications()).toContainEqual(expect.objectContaining(notice));
});

// Three corrections are filed and approved, then the index is read as an outside audience. The
// first rests on a memory of the private project and must stay hidden. The second rests on the
// open project and may be seen. The third quotes the open project too, but the keystone it
// corrects was made from the private one, and that mark has to carry over.
test('what a private project proves stays as private as it, with the words that prove it', async () => {
  const inProject = (id: string) => ({ tags: ['speaker:user', `project:${id}`], projectId: id });
  const dream = await openDream({
    settings: SETTINGS,
    memories: [
      said('notice', 'I have handed in my notice.', 2, inProject('job')),
      said('mast', 'I have sold the kayak.', 3, inProject('boat')),
    ],
    files: {
      'projects_index.json': {
        projects: [
          { id: 'job', name: 'Job search', isPrivate: true },
          { id: 'boat', name: 'Boat', isPrivate: false },
        ],
      },
      [INDEX]: {
        approved: [
          keystone('work', 'The user works at Acme.'),
          keystone('kayak', 'The user has a kayak.'),
          keystone('plan', 'The user will kayak to the interview.', { madeFrom: ['project:job'] }),
        ],
      },
    },
    answers: {
      'keystone-audit-sweep': [
        { ...finding(1, 'The user leaves Acme.'), evidence_quote: '“I have handed in my notice…”' },
        { ...finding(2, 'The user has no kayak.'), evidence_quote: 'I have sold the kayak.' },
        { ...finding(3, 'The user will walk to the interview.'), evidence_quote: 'I have sold the kayak.' },
      ],
    },
  });
  // All three must be filed first, or a hidden correction could not be told from one that was
  // never made.
  expect((await dream.run(NIGHT)).result.keystoneAudit).toMatchObject({ proposalsCreated: 3 });
  for (const { id } of (await dream.get('/keystone2/list')).body.pending) {
    await dream.post('/keystone2/approve', { id, keepBoth: true });
  }
  const { approved } = await runAs('outside', () => readIndex(dream.memoryManager.baseMemoryPath));
  // `supersedes` singles out the corrections from the keystones that were there before. The kayak
  // is visible only because its quote leads to one memory; with all statements as sources, the
  // private one would hide it.
  expect(approved!.filter(({ supersedes }) => supersedes).map(({ content }) => content)).toEqual([
    'The user has no kayak.',
  ]);
});

test('a correction quotes nothing that the user has deleted while the model read it', async () => {
  // Each finding needs its own quote here. With the default one, all statements would be its
  // sources, and the deleted memory would take the correction about coffee down as well.
  const quoting = (number: number, claim: string, evidence_quote: string) => ({
    ...finding(number, claim),
    evidence_quote,
  });
  const dream = await openDream({
    settings: SETTINGS,
    memories: [
      said('move', 'I live in Lisbon now.', 2),
      said('cup', 'I drink coffee now.', 3),
      said('race', 'I gave up racing.', 4),
    ],
    files: {
      [INDEX]: {
        approved: [
          keystone('home', 'The user lives in Porto.'),
          keystone('tea', 'The user drinks tea.'),
          keystone('run', 'The user is training for a race.', { stale_after: '2025-01-01' }),
        ],
      },
    },
    answers: {
      // The deletion falls between the writing of the prompt and the filing of the answer, the
      // moment at which `proposeRevision` has to look again.
      async 'keystone-audit-sweep'() {
        await dream.memoryManager.deleteEntriesBatch(['move']);
        return [
          quoting(1, 'The user lives in Lisbon.', 'I live in Lisbon now.'),
          quoting(2, 'The user drinks coffee.', 'I drink coffee now.'),
        ];
      },
      async 'keystone-expiry-checkin'() {
        await dream.memoryManager.deleteEntriesBatch(['race']);
        const evidence_quote = 'I gave up racing.';
        return { verdict: 'contradicted', revised_claim: 'The user races no more.', evidence_quote };
      },
    },
  });
  // Gives the check-in every memory still stored, so that it has evidence and really asks the
  // model.
  dream.memoryManager.hybridSearch = async () => [...(await dream.memoryManager.getMemories())];
  await dream.run(NIGHT);
  // One sweep and one check-in. This proves that the two missing corrections were held back after
  // an answer and not for want of a question.
  expect(dream.questions).toHaveLength(2);
  const { pending } = (await dream.get('/keystone2/list')).body;
  expect(pending.map(({ content }: { content: string }) => content)).toEqual(['The user drinks coffee.']);
});
