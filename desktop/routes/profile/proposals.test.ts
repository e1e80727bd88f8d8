/*
 * Tests how a model's suggestions for the profile are asked for, filtered, applied and rejected,
 * with a fake provider giving the model's answers. The server and its stored profile are shared by
 * all tests, so their order matters: the first needs a profile never to have been saved, and the
 * last relies on one saved before it.
 */
import { afterAll, beforeEach, expect, test, vi } from 'vitest';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import { startTestServer } from '../../server/test-server.js';
import { startFakeProvider } from '../../testing/fake-provider.js';

const provider = await startFakeProvider();
afterAll(provider.stop);
beforeEach(provider.reset);
// The server's calls to the model go to the addresses in these variables, so they are set before
// it starts.
for (const [name, address] of Object.entries(provider.env)) vi.stubEnv(name, address);
const settings = { anthropicApiKey: 'a', preferredModel: 'claude-sonnet-5' };
const { get, post } = await startTestServer({ settings });

const save = (profile: JsonRecord) => post('/profile', { kestrelbAY_profile: profile });
/**
 * Sets the model's next answer before asking for proposals, and returns only the body.
 */
const propose = async (...proposals: JsonRecord[]) => {
  provider.reply(JSON.stringify({ proposals }));
  return (await post('/profile/propose-updates')).body;
};
const apply = (approved: JsonRecord[], rejected: JsonRecord[] = []) =>
  post('/profile/apply-proposals', { approved, rejected });

test('without a profile there is nothing to propose', async () => {
  expect((await post('/profile/propose-updates')).status).toBe(404);
  expect((await apply([{ section: 'core_profile.name', proposedValue: 'Ada' }])).status).toBe(404);
});

test('a model proposes changes that can be applied, and only those', async () => {
  await save({ core_profile: { name: 'Ada' }, domain_expertise: ['boats'] });
  await post('/timeline/events', { content: 'Learned to sail', eventDate: '2026', eventPrecision: 'year' });
  const focus = Array.from({ length: 9 }, (_, place) => ({
    section: 'core_profile.primary_focus',
    proposedValue: `${place}`,
  }));
  // Of these thirteen, three cannot be applied: a text for a whole record, a path through
  // `__proto__` and one without a value. Ten remain, and the answer is limited to eight.
  const body = await propose(
    { section: 'core_profile', proposedValue: 'a text for the whole section' },
    { section: '__proto__.polluted', proposedValue: 'yes' },
    { section: 'tools_and_workflows.notes' },
    {
      section: 'domain_expertise',
      proposedValue: '["boats","sails"]',
      currentValue: 'boats',
      confidence: 0.9,
    },
    ...focus,
  );
  expect(body).toMatchObject({ memoriesAnalyzed: 1, generatedAt: expect.any(String) });
  expect(body.proposals).toHaveLength(8);
  // The present value comes from the stored profile, not from the model, which claimed the text
  // `boats`. The number in the id counts what was kept: this was fourth in the reply and gets 0.
  expect(body.proposals[0]).toEqual({
    id: expect.stringMatching(/^prop_\d+_0$/),
    section: 'domain_expertise',
    sectionLabel: 'domain expertise',
    currentValue: ['boats'],
    proposedValue: '["boats","sails"]',
    rationale: '',
    confidence: 0.9,
  });
  expect(JSON.stringify(provider.requests[0]?.body)).toContain('Learned to sail');
});

test('an approval changes what was proposed, and nothing that was edited since', async () => {
  await save({ core_profile: { name: 'Ada' }, domain_expertise: ['looms', 'knots'] });
  // The proposal amounts to removing `boats` and adding `sails`. Applied to the stored looms and
  // knots, it leaves `knots`, which the model never saw, and gives looms, knots, sails. The text
  // `42` stays a text.
  const { body } = await apply([
    { section: 'domain_expertise', currentValue: ['boats', 'looms'], proposedValue: '["looms","sails"]' },
    { section: 'dynamic_context.today_focus', value: '42' },
    { section: 'core_profile', proposedValue: 'wipes the name' },
  ]);
  expect(body.modifiedSections).toEqual(['domain_expertise', 'dynamic_context']);
  expect(body.kestrelbAY_profile).toMatchObject({
    core_profile: { name: 'Ada' },
    domain_expertise: ['looms', 'knots', 'sails'],
    dynamic_context: { today_focus: '42' },
    section_freshness: { dynamic_context: { updated_at: expect.any(String) } },
  });
});

test('what was rejected does not come back', async () => {
  await save({ core_profile: { name: 'Ada' } });
  expect(await apply([])).toEqual({ status: 400, body: { error: 'No approved proposals provided' } });
  // Of 25 rejections the latest 20 are stored, numbers 5 to 24, so `Name 24` is filtered out of
  // the next proposals while `Name 99` passes.
  const proposal = (place: number) => ({ section: 'core_profile.name', proposedValue: `Name ${place}` });
  expect(
    (
      await apply(
        [],
        Array.from({ length: 25 }, (_, place) => proposal(place)),
      )
    ).status,
  ).toBe(200);
  const { _rejectedProposals } = (await get('/profile')).body.kestrelbAY_profile;
  expect(_rejectedProposals).toHaveLength(20);
  const { proposals } = await propose(proposal(24), proposal(99));
  expect(proposals).toMatchObject([{ proposedValue: 'Name 99' }]);
});

test('a model that cannot be asked is not taken for one without proposals', async () => {
  provider.fail(401);
  expect((await post('/profile/propose-updates')).body).toMatchObject({
    proposals: [],
    error: expect.any(String),
  });
  // Prose without JSON is an error, whereas a readable but empty list below is a valid answer.
  provider.reply('I would change nothing.');
  expect((await post('/profile/propose-updates')).body.error).toBe('The model gave no readable answer');
  expect((await propose()).error).toBeUndefined();
});
