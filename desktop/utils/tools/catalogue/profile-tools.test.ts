import { readdir } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { openTools } from './test-tools.js';

const PROFILE_FILE = 'profile/kestrelbAY-profile.json';

test('an interview fills the profile, and one from the beginning keeps the old one among its versions', async () => {
  const { call, profileDir } = await openTools();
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
  expect(await readdir(join(profileDir, 'profile', 'profile-history'))).toHaveLength(1);
});

test('an outside agent neither empties the profile nor undoes what the user said', async () => {
  const said = {
    core_profile: { name: 'Ada' },
    _userSaid: { 'core_profile.name': '2026-01-01T00:00:00.000Z' },
  };
  const { call } = await openTools({ [PROFILE_FILE]: JSON.stringify({ kestrelbAY_profile: said }) });
  const agent = { author: 'external-ai' };
  expect(await call('profile-reset', {}, agent)).toEqual({ error: 'Only the user can ask for this' });
  const answers = [
    { id: 'name', text: 'Eve' },
    { id: 'profession', text: 'Boatbuilder' },
  ];
  const { kestrelbAY_profile } = await call('profile-guided-apply', { answers }, agent);
  expect(kestrelbAY_profile.core_profile).toEqual({ name: 'Ada', profession: 'Boatbuilder' });
});

test.each([
  ['profile-guided-apply', {}, /^answers needs an id/],
  ['profile-guided-apply', { answers: [{ id: 'shoe_size', text: '42' }] }, /^answers needs an id/],
  ['profile-set-summaries', { ai_generated_summary: 'Somebody.' }, /^No canonical profile/],
  ['profile-checkin', {}, /^dynamic_context or/],
  ['profile-finalize', {}, /^No canonical profile/],
])('%s tells the model what is wrong with %j', async (name, args, message) => {
  const { call } = await openTools();
  expect((await call(name, args)).error).toMatch(message);
});
