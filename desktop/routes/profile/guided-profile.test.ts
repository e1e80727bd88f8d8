import { writeFile } from 'node:fs/promises';
import { afterAll, beforeEach, expect, test } from 'vitest';
import type { GuidedAnswer } from '#shared/profile/guided-profile.js';
import { startFakeProvider } from '../../testing/fake-provider.js';
import { startProfileServer } from './profile-test-server.js';

const provider = await startFakeProvider();
afterAll(provider.stop);
beforeEach(provider.reset);

const WITH_KEY = { provider, settings: { anthropicApiKey: 'a', preferredModel: 'claude-sonnet-5' } };
const UNAVAILABLE = 'User profile summary unavailable.';

/** A server whose profile is filled by answers. */
async function startGuided(options: Parameters<typeof startProfileServer>[0] = {}) {
  const server = await startProfileServer(options);
  async function answer(answers: Record<string, string>) {
    const list: GuidedAnswer[] = Object.entries(answers).map(([id, text]) => ({ id, text }));
    const { body } = await server.api.post('/profile/guided/apply', { answers: list, baseline: null });
    return body.kestrelbAY_profile;
  }
  return { ...server, answer };
}

test('answers begin with an export and come back to the form', async () => {
  const { api, readProfile } = await startGuided();
  expect((await api.get('/profile/guided/prefill')).body).toEqual({ prefilled: {} });
  const answers = [
    { id: 'name', text: ' Ada ' },
    { id: 'domains', text: 'Looms, jacquard; Sails; sails' },
    { id: '__proto__', text: 'x' },
  ];
  expect(await api.post('/profile/guided/apply', { answers })).toEqual({
    status: 400,
    body: { error: 'Missing baseline profile. Generate an export first.' },
  });
  const baseline = (await api.get('/export-profile')).body;
  baseline.kestrelbAY_profile.core_profile.profession = 'Weaver';
  expect((await api.post('/profile/guided/apply', { answers, baseline })).status).toBe(200);
  expect((await api.get('/profile/guided/prefill')).body.prefilled).toEqual({
    name: 'Ada',
    profession: 'Weaver',
    domains: 'Looms, jacquard; Sails',
  });
  // What the export had derived is not the user's word.
  expect(Object.keys((await readProfile())._userSaid)).toEqual(['core_profile.name', 'domain_expertise']);
});

test('an answer changes its own field only, whatever the form began with', async () => {
  const { api, answer, writeProfile } = await startGuided();
  const _rejectedProposals = [{ section: 'core_profile.name', proposedValue: 'Bob' }];
  await writeProfile({ core_profile: { name: 'Ada' }, _rejectedProposals });
  const baseline = (await api.get('/export-profile')).body;
  await answer({ domains: 'boats', tools: 'needle' });
  // Somebody changes a list elsewhere, while a form is still open.
  const { body: stored } = await api.get('/profile');
  stored.kestrelbAY_profile.domain_expertise = ['boats', 'sails'];
  await api.post('/profile', stored);

  const answers = [{ id: 'values', text: 'Honesty\ntags: calm\nhonesty' }, { id: 'tools' }];
  const { body } = await api.post('/profile/guided/apply', { baseline, answers });
  expect(body.kestrelbAY_profile).toMatchObject({
    core_profile: { name: 'Ada' },
    domain_expertise: ['boats', 'sails'],
    values_and_priorities: ['Honesty'],
    tools_and_workflows: { custom_tools: [] },
    _rejectedProposals,
  });
});

test.each([{ text: { name: 'Eve' } }, { text: 'Eve', items: [{ name: 'Eve' }] }])(
  'no answer such as %j garbles the profile',
  async (answer) => {
    const { api, writeProfile, readProfile } = await startGuided();
    await writeProfile({ domain_expertise: ['boats'] });
    const answers = [{ id: 'domains', ...answer }];
    expect(await api.post('/profile/guided/apply', { answers })).toMatchObject({ status: 400 });
    expect((await readProfile()).domain_expertise).toEqual(['boats']);
  },
);

test('an item of a list stays as it was written', async () => {
  const { api, answer, writeProfile } = await startGuided();
  await writeProfile({});
  // In a text, a line of tags may come from a model.
  const profile = await answer({ values: 'Patience; TAGS: calm' });
  expect(profile.values_and_priorities).toEqual(['Patience']);

  const items = ['Honesty | even when it hurts', 'Patience; and time', 'Tagsüber arbeiten'];
  const answers = [{ id: 'values', text: items.join('; '), items: [...items, ' ', 'patience; and time'] }];
  await api.post('/profile/guided/apply', { answers });
  const { prefilled, lists } = (await api.get('/profile/guided/prefill')).body;
  expect([prefilled.values, lists.values]).toEqual([items.join('; '), items]);
});

test('of the answers themselves, only the last ones are kept', async () => {
  const { answer, writeProfile } = await startGuided();
  const at = '2026-01-01T00:00:00.000Z';
  await writeProfile({
    guided_inputs: [1, 2, 3].map((count) => ({ id: 'working_notes', text: `Note ${count}`, at })),
  });
  await answer({ domains: 'boats; sails', name: 'Ada' });
  const profile = await answer({ domains: 'Boats | Sails', working_notes: 'note  1' });
  expect(profile.guided_inputs.map(({ text }: GuidedAnswer) => text)).toEqual([
    'Boats | Sails',
    'note  1',
    'Note 2',
    'Note 3',
  ]);
});

test('a model sums the fields up, and no failure costs the summary that is there', async () => {
  const { api, readProfile, writeProfile } = await startGuided(WITH_KEY);
  expect((await api.post('/profile/guided/finalize')).status).toBe(404);
  await writeProfile({
    core_profile: { name: 'Ada', profession: 'Weaver', primary_focus: 'Sails' },
    communication_style: { tone: 'warm' },
  });

  provider.fail(401, 'invalid x-api-key');
  const failed = (await api.post('/profile/guided/finalize')).body;
  expect(failed).toMatchObject({
    success: true,
    error: expect.stringMatching(/^No model could write a new summary: 401 invalid x-api-key \(Put in/),
  });
  expect(failed.kestrelbAY_profile.core_profile.ai_summary).toEqual({
    markdown: UNAVAILABLE,
    bullets: ['Ada — Weaver', 'Goal: Sails'],
  });
  const { content } = (await api.post('/export-profile', { format: 'markdown' })).body;
  expect(content).toContain('- **Tone:** warm');
  expect(content).not.toContain(UNAVAILABLE);

  const bullets = Array.from({ length: 11 }, (_, place) => ` Bullet ${place} `);
  const portrait = {
    ai_generated_summary: 'Ada weaves.',
    bullets: [{ fact: 'Weaves' }, ...bullets],
    micro_prompt: "I'm Ada.",
  };
  provider.reply(`Here you are:\n\`\`\`json\n${JSON.stringify(portrait)}\n\`\`\``);
  await api.post('/profile/guided/finalize');
  const { core_profile } = await readProfile();
  expect(core_profile).toMatchObject({ ai_summary: { markdown: 'Ada weaves.' }, micro_prompt: "I'm Ada." });
  expect(core_profile.ai_summary.bullets).toEqual(bullets.slice(0, 10).map((bullet) => bullet.trim()));

  provider.reply('{"ai_generated_summary": "Ada wea');
  await api.post('/profile/guided/finalize');
  expect((await readProfile()).core_profile).toEqual(core_profile);
});

test('a damaged profile is neither read nor replaced', async () => {
  const { api, writeProfile, profileFile } = await startGuided();
  await writeProfile({});
  await writeFile(profileFile, '{"kestrelbAY_');
  const calls = await Promise.all([
    api.get('/profile/guided/prefill'),
    api.post('/profile/guided/apply', { answers: [] }),
    api.post('/profile/guided/finalize'),
  ]);
  expect(calls.map(({ status }) => status)).toEqual([500, 500, 500]);
});

test('an answer is drafted from memories, in the form that the question wants', async () => {
  const { api, memory } = await startGuided(WITH_KEY);
  await memory.addMemory({ type: 'memo', content: 'My tools are the needle and the loom' });
  const question = { questionId: 'tools', prompt: 'Core tools you use' };
  const suggest = (more: object) => api.post('/profile/guided/suggest', { ...question, ...more });

  provider.reply('```json\n[" needle ", "loom", "", {"name": "awl"}, "shuttle", "scissors"]\n```');
  const currentAnswers = { tools: 'old', name: 'Ada', profession: ' ' };
  expect(
    (await suggest({ inputType: 'list', listMax: 3, currentAnswers, includeKeystones: true })).body,
  ).toEqual({
    suggestion: ['needle', 'loom', 'shuttle'],
    sourcesUsed: 1,
    extraSourcesUsed: { keystones: false, timeline: false },
  });
  const sent = JSON.stringify(provider.requests[0]);
  expect(sent).toContain('needle and the loom');
  expect(sent).toContain('name: Ada');
  expect(sent).not.toContain('tools: old');

  provider.reply('needle; loom\nshuttle');
  expect((await suggest({ inputType: 'list' })).body.suggestion).toEqual(['needle', 'loom', 'shuttle']);
  provider.reply('I weave.');
  expect((await suggest({})).body.suggestion).toBe('I weave.');
  for (const inputType of ['list', 'text']) {
    provider.reply("I'm sorry, but I can't help with that.");
    expect((await suggest({ inputType })).status).toBe(502);
  }
  provider.fail(429);
  expect(await suggest({})).toMatchObject({
    status: 502,
    body: { error: expect.stringMatching(/^LLM call/) },
  });
  expect((await suggest({ prompt: '' })).status).toBe(400);
});

test('who works with the local model sends no memories to a provider', async () => {
  const settings = { ...WITH_KEY.settings, useLocalProcessing: true };
  const { api } = await startGuided({ provider, settings, writeLocally: () => 'Weaver' });
  const question = { questionId: 'profession', prompt: 'Your role?' };
  expect((await api.post('/profile/guided/suggest', question)).body.suggestion).toBe('Weaver');
  expect(provider.requests).toEqual([]);
  const { api: keyless } = await startGuided();
  expect((await keyless.post('/profile/guided/suggest', question)).body).toEqual({
    error: 'No LLM provider configured. Add an API key in Settings.',
  });
});
