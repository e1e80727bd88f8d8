import { readdir } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { findIdentitySummary } from '../../profile/profile-summary/identity-entries.js';
import { openTools } from './test-tools.js';

const PROFILE_FILE = 'profile/kestrelbAY-profile.json';

test('an interview fills the profile, and one from the beginning keeps the old one among its versions', async () => {
  const { call, profileDir, memory } = await openTools();
  await memory.updateIdentitySummary('Ada builds boats.');
  expect(await call('profile-get')).toEqual({ profile: null, message: 'No canonical profile saved yet' });
  const { questions } = await call('profile-questions');
  expect(questions.map(({ id }: { id: string }) => id).join()).toBe(
    'name,profession,primary_focus,values,working_notes,comm_examples,domains,tools,workflows,tools_notes',
  );
  for (const { prompt, target, tags } of questions) expect([prompt, target, tags]).not.toContain(undefined);

  const answers = [
    { id: 'name', text: 'Ada' },
    { id: 'values', text: ['calm, clear words', 'honesty'] },
  ];
  expect(await call('profile-guided-apply', { answers })).toMatchObject({ success: true });
  await call('profile-set-summaries', {
    ai_generated_summary: 'Ada builds boats.',
    bullets: ['Builds boats'],
  });
  await call('profile-checkin', { dynamic_context: { today_focus: 'The keel' } });
  const { profile } = await call('profile-get');
  expect(profile.kestrelbAY_profile).toMatchObject({
    core_profile: { name: 'Ada', ai_summary: { markdown: 'Ada builds boats.', bullets: ['Builds boats'] } },
    values_and_priorities: ['calm, clear words', 'honesty'],
    dynamic_context: { today_focus: 'The keel' },
  });

  expect(await call('profile-reset')).toEqual({ success: true, wasEmpty: false });
  const emptied = (await call('profile-get')).profile.kestrelbAY_profile;
  expect(Object.keys(emptied)).toEqual(['version', 'generated_at']);
  expect(await findIdentitySummary(memory, await memory.getMemories())).toBeNull();
  expect(await readdir(join(profileDir, 'profile', 'profile-history'))).toHaveLength(1);
});

test('the profile changes only after a yes to all that is written into it', async () => {
  const said = { core_profile: { name: 'Ada' } };
  const { call, userConsent } = await openTools({
    [PROFILE_FILE]: JSON.stringify({ kestrelbAY_profile: said }),
  });
  userConsent.outcome = 'declined';
  const changes: [string, object, string][] = [
    [
      'profile-guided-apply',
      { answers: [{ id: 'primary_focus', text: ['Sails', 'Ropes'] }] },
      'Primary focus: Sails\nRopes',
    ],
    [
      'profile-set-summaries',
      { ai_generated_summary: 'Ada sails.', bullets: ['Ties knots'] },
      'Ada sails.\nShort facts: Ties knots',
    ],
    [
      'profile-checkin',
      { dynamic_context: { current_blockers: ['Wind', 'Rain'] } },
      'Current blockers: Wind; Rain',
    ],
    ['profile-finalize', {}, 'every later conversation'],
    ['profile-reset', {}, 'All that it says of you'],
  ];
  for (const [name, args, words] of changes) {
    expect(await call(name, args as never)).toEqual({ error: expect.stringContaining('said no') });
    expect(userConsent.asked.at(-1)?.message).toContain(words);
  }
  expect((await call('profile-get')).profile.kestrelbAY_profile).toEqual(said);
});

test.each([
  ['profile-guided-apply', {}, /^answers needs an id/],
  ['profile-guided-apply', { answers: [{ id: 'shoe_size', text: '42' }] }, /^answers needs an id/],
  ['profile-guided-apply', { answers: [{ id: 'name' }] }, /^answers needs a text/],
  ['profile-guided-apply', { answers: [{ id: 'tools', text: [{ name: 'Awl' }] }] }, /^answers needs a text/],
  ['profile-set-summaries', { ai_generated_summary: 'Somebody.' }, /^No canonical profile/],
  ['profile-checkin', {}, /^dynamic_context or/],
  ['profile-finalize', {}, /^No canonical profile/],
])('%s tells the model what is wrong with %j', async (name, args, message) => {
  const { call } = await openTools();
  expect((await call(name, args)).error).toMatch(message);
});
