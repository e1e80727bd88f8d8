/*
 * Runs the profile routes against a test server and a scripted model provider, to check how a
 * summary of the user reaches the memories and the profile. Queued replies are used up in order,
 * so a test queues them as the code asks: the portrait where one is to be written, then the
 * fields, then the short text. The provider is shared and reset before each test, while every test
 * starts a server of its own.
 */
import { readdir, readFile, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { afterAll, beforeEach, expect, test } from 'vitest';
import { startFakeProvider } from '../../testing/fake-provider.js';
import { startProfileServer } from './profile-test-server.js';

const provider = await startFakeProvider();
afterAll(() => provider.stop());
beforeEach(() => provider.reset());

/**
 * Gives the server a provider key and the fake provider. Tests that start without it show what
 * happens when no model can be asked.
 */
const KEY = { settings: { anthropicApiKey: 'a' }, provider };
const PORTRAIT = 'Ada builds boats by the sea and thinks in small steps.';
/**
 * Uneven on purpose: eight domains where six are kept, a text where a list belongs, and
 * characteristics with blanks, an empty entry and a number. They are to come out as six domains,
 * an empty list and ['calm', '5'].
 */
const FIELDS = {
  primary_focus: 'a new keel',
  domain_expertise: ['a', 'b', 'c', 'd', 'e', 'f', 'g', 'h'],
  values_and_priorities: 'none',
  communication_style: { tone: '', characteristics: [' calm ', '', 5] },
  working_patterns: { approach: 'small steps' },
};
/** A model's answers to the two questions that a new summary brings. */
function replyTo({ fields = FIELDS as object, microPrompt = "I'm Ada." } = {}) {
  // The JSON is wrapped in a sentence and a code fence, so it also has to be found inside other
  // text.
  provider.reply(`Here it is:\n\`\`\`json\n${JSON.stringify(fields)}\n\`\`\``);
  provider.reply(microPrompt);
}
/**
 * Pairs the text of each identity entry with whether it is tagged as written by a model. An entry
 * that has no tags at all would give undefined there, not false.
 */
const listSummaries = async ({ memory }: Awaited<ReturnType<typeof startProfileServer>>) =>
  (await memory.getMemories())
    .filter(({ type }) => type === 'identity_profile')
    .map(({ content, tags }) => [content, tags?.includes('ai_generated')]);

test('without a model, a summary becomes the base of a new profile all the same', async () => {
  const server = await startProfileServer();
  const { api } = server;
  // Nothing is stored yet, and the two routes differ in that case: the lookup answers with an
  // empty summary, whereas the sync refuses.
  expect((await api.get('/current-ai-summary')).body).toEqual({ summary: '', source: 'none' });
  expect(await api.post('/identity-summary/sync')).toMatchObject({ status: 404 });
  await api.post('/user-profile', { name: 'Ada' });
  // Saved only to be replaced: the single entry listed below shows that the second save took this
  // one away.
  await api.post('/identity-summary', { summary: 'First' });
  expect(await api.post('/identity-summary', { summary: PORTRAIT })).toEqual({
    status: 200,
    body: { ok: true, canonicalPromotion: { promoted: true, mode: 'full' } },
  });
  expect(await listSummaries(server)).toEqual([[PORTRAIT, false]]);
  expect((await api.get('/current-ai-summary')).body).toEqual({ summary: PORTRAIT, source: 'canonical' });
  expect(await server.readProfile()).toMatchObject({
    generation_method: 'layer_1_automatic',
    core_profile: { ai_summary: { markdown: PORTRAIT }, name: 'Ada', primary_focus: '' },
    communication_style: { tone: '', characteristics: [] },
    domain_expertise: [],
  });
  // No model wrote a short text, so the key must be absent and not merely empty.
  expect((await server.readProfile()).core_profile).not.toHaveProperty('micro_prompt');

  expect(await api.post('/identity-summary', { summary: 5 })).toMatchObject({ status: 400 });
  // `synced: true` means that the search came up empty and the summary was written once more.
  expect((await api.post('/identity-summary/sync')).body).toMatchObject({ synced: true });
});

test('the memories tell the portrait that the profile shows, also after a return, and none when that is deleted', async () => {
  const server = await startProfileServer();
  const { api, memory } = server;
  const timestamp = '2026-01-01T00:00:00.000Z';
  const tags = ['ai_generated'];
  // An older portrait by a model lies there before the first save. It must not come back once
  // later ones are gone.
  await memory.addMemory({ type: 'identity_profile', content: 'Ada is divorced.', tags, timestamp });
  await api.post('/identity-summary', { summary: PORTRAIT });
  await api.post('/identity-summary', { summary: 'Ada is a widow.' });
  // The newest snapshot holds the profile from before the second save, so restoring it brings back
  // PORTRAIT, and the memories have to follow.
  const [latest] = (await api.get('/profile/history')).body.snapshots;
  await api.post(`/profile/history/${latest.id}/restore`);
  expect(await memory.getIdentitySummary()).toBe(PORTRAIT);
  expect((await listSummaries(server)).flat()).not.toContain('Ada is a widow.');
  const edited = await server.readProfile();
  const core_profile = { ...edited.core_profile, ai_summary: { markdown: 'Ada was never married.' } };
  // Here the summary is changed through the profile itself and not through the summary route; the
  // memories must take over the new text all the same.
  await api.post('/profile', { kestrelbAY_profile: { ...edited, core_profile } });
  expect(await memory.getIdentitySummary()).toBe('Ada was never married.');
  const shown = (await memory.getMemories()).find(({ content }) => content === 'Ada was never married.');
  // Forgetting the shown entry must not uncover an earlier one: neither 'Ada is divorced.' nor a
  // saved portrait may turn up in the lookup or the search.
  await memory.forgetEntries([shown!.id]);
  expect(await memory.getIdentitySummary()).toBeNull();
  expect(await memory.search('Ada')).toEqual([]);
});

test('the fields of the profile are read out of its summary', async () => {
  const { api, usage, readProfile } = await startProfileServer(KEY);
  replyTo();
  await api.post('/identity-summary', { summary: PORTRAIT });
  expect(await readProfile()).toMatchObject({
    core_profile: { primary_focus: 'a new keel', micro_prompt: "I'm Ada." },
    domain_expertise: ['a', 'b', 'c', 'd', 'e', 'f'],
    values_and_priorities: [],
    communication_style: { tone: '', characteristics: ['calm', '5'] },
    working_patterns: { approach: 'small steps', notes: '' },
  });
  // One saved summary costs two questions to the model, in this order, which is the order that
  // `replyTo` queues its answers in.
  expect(usage.map(({ feature }) => feature)).toEqual(['profile-finalize', 'profile-micro-prompt']);
});

test('what the user has said outlives a new portrait, and the model is told', async () => {
  const { api, readProfile } = await startProfileServer(KEY);
  replyTo();
  await api.post('/identity-summary', { summary: PORTRAIT });
  const edited = await readProfile();
  // The profile is sent back whole, so what was read is spread in and stays as it was. The focus
  // now differs from the model's 'a new keel', which makes it the user's own word.
  await api.post('/profile', {
    kestrelbAY_profile: {
      ...edited,
      core_profile: { ...edited.core_profile, primary_focus: 'a mast' },
      guided_inputs: [{ id: 'domains' }],
    },
  });
  await api.post('/profile/checkin', { dynamic_context: { today_focus: 'sanding' } });
  // The old short text tells of the keel, and so does the portrait.
  expect((await api.get('/profile/micro-rendering')).body.rendering).toContain('My primary focus is a mast');
  const correction = 'this holds over the text above:\n- Primary focus: a mast';
  expect((await api.get('/context-profile')).body.identity.aiSummary).toContain(correction);

  // Also clears the recorded requests, so that index 0 below is the first question of the new
  // promotion.
  provider.reset();
  // The model still answers 'a new keel' for the focus and now 'sails' for the domains. The focus
  // stays 'a mast' because the user set it; the domains follow the model, since the edit left
  // their value as it was.
  replyTo({ fields: { ...FIELDS, domain_expertise: ['sails'] } });
  await api.post('/identity-summary', { summary: `${PORTRAIT} And sails.` });
  expect(JSON.stringify(provider.requests[0]?.body)).toContain('- Primary focus: a mast');
  expect(await readProfile()).toMatchObject({
    core_profile: {
      primary_focus: 'a mast',
      micro_prompt: "I'm Ada.",
      ai_summary: { bullets: ['Goal: a mast', 'Domains: sails'] },
    },
    domain_expertise: ['sails'],
    guided_inputs: [{ id: 'domains' }],
    dynamic_context: { today_focus: 'sanding' },
  });
  // The text that the user has saved was begun before they spoke of the mast.
  const told = (await api.get('/context-profile')).body.identity.aiSummary;
  expect(told).toContain(`${PORTRAIT} And sails.`);
  expect(told).toContain(correction);
});

test('a correction that arrives while the model writes is kept, and the text about the old value is not', async () => {
  const { api, readProfile } = await startProfileServer(KEY);
  replyTo();
  await api.post('/identity-summary', { summary: PORTRAIT });
  provider.reply(JSON.stringify(FIELDS));
  // The fields are answered at once but the short text is held back, which keeps the promotion
  // waiting while the user's edit is made.
  const answer = provider.hold("I'm Ada, and I build a keel.");
  const promotion = api.post('/identity-summary', { summary: `${PORTRAIT} Again.` });
  // Two requests from the first save and two from the second make four. Only then are the fields
  // read and the short text asked for, so the edit falls exactly between question and answer.
  await expect.poll(() => provider.requests.length).toBe(4);
  const profile = await readProfile();
  await api.post('/profile', { kestrelbAY_profile: { ...profile, domain_expertise: ['rowing'] } });
  answer();
  await promotion;
  const { core_profile, domain_expertise } = await readProfile();
  expect(domain_expertise).toEqual(['rowing']);
  // The held text was asked for before the domains became 'rowing', so it is dropped. The new
  // portrait does not depend on them and is stored.
  expect(core_profile).not.toHaveProperty('micro_prompt');
  expect(core_profile.ai_summary.markdown).toBe(`${PORTRAIT} Again.`);
});

test('where the profile cannot be built anew, it gets the new summary and keeps the rest', async () => {
  const { api, memory, writeProfile, profileFile } = await startProfileServer();
  // The second argument lands beside the profile in the document, where the check on `extra` finds
  // it again.
  await writeProfile(
    {
      core_profile: { name: 'Ada', micro_prompt: 'Old', ai_summary: { markdown: 'Old', bullets: ['b'] } },
      domain_expertise: ['boats'],
    },
    { extra: 1 },
  );
  // A failing lookup in the memories keeps the profile from being built anew. The save must
  // succeed nonetheless, and the mode changes from 'full' to 'fallback'.
  Object.assign(memory, { getIdentitySummary: () => Promise.reject(new Error('The store is gone')) });
  const { body } = await api.post('/identity-summary', { summary: 'New' });
  expect(body.canonicalPromotion).toEqual({ promoted: true, mode: 'fallback' });
  const document = JSON.parse(await readFile(profileFile, 'utf8'));
  expect(document).toMatchObject({ extra: 1, kestrelbAY_profile: { domain_expertise: ['boats'] } });
  const ai_summary = { markdown: 'New', bullets: ['b'] };
  // Compared in full and not in part, since `micro_prompt` must be gone: it told of the old
  // summary. The name and the bullets stay.
  expect(document.kestrelbAY_profile.core_profile).toEqual({ name: 'Ada', ai_summary });
});

test('a damaged profile is kept before a new one takes its place', async () => {
  const { api, writeProfile, profileFile } = await startProfileServer();
  await writeProfile({});
  // The text breaks off in the middle of a key, so it can no longer be parsed.
  await writeFile(profileFile, '{"kestrelbAY_profile": {"core');
  await api.post('/identity-summary', { summary: PORTRAIT });
  const history = join(dirname(profileFile), 'profile-history');
  // The copy is compared as raw text, because what is kept must be the damaged content itself and
  // not a repaired form of it.
  const [kept] = await readdir(history);
  expect(await readFile(join(history, kept!), 'utf8')).toBe('{"kestrelbAY_profile": {"core');
});

/**
 * The minutes grow with the number, so of 30 entries number 29 is the newest. Two sources made
 * this way share the same times, and neither is newer as a whole.
 */
const memories = (type: string, source: string, count: number) =>
  Array.from({ length: count }, (_, number) => ({
    type,
    content: `${number} of ${source}`,
    tags: [`source:${source}`, 'speaker:user'],
    timestamp: new Date(Date.UTC(2026, 0, 1, 0, number)).toISOString(),
  }));

test('a portrait is written from a balanced sample, and the keystones on request', async () => {
  const server = await startProfileServer(KEY);
  const { api, memory, keystoneDir, projects } = server;
  const nothing = {
    status: 404,
    body: { error: 'No memories or extra context found to generate summary from' },
  };
  // No reply is queued yet: with nothing to tell, both requests have to be refused before a
  // portrait is written, even when keystones are asked for.
  expect(await api.post('/generate-summary', { provider: 'Anthropic' })).toEqual(nothing);
  expect(await api.post('/generate-summary', { provider: 'Anthropic', includeKeystones: true })).toEqual(
    nothing,
  );

  // Each entry tries a rule of the sample. 801 letters are one more than the 800 that are kept,
  // three line breaks shrink to one, and whatever is tagged with a project stays out, even if it
  // is tagged as a goal too. The last one nearly repeats the milestone and is kept as well.
  const others = [
    { type: 'note', content: `${'x'.repeat(801)}`, tags: ['goal'] },
    { type: 'milestone', content: 'Launched\n\n\nthe boat' },
    { type: 'note', content: 'Of a project', tags: ['source:Global'] },
    { type: 'note', content: 'Of a project too', tags: ['project_id:1'] },
    { type: 'note', content: 'Of a project that nobody outside is to know of', tags: ['goal', 'project:p1'] },
    { type: 'note', content: 'Launched the boat', tags: [] },
  ];
  for (const memory_ of [
    ...memories('imported_chatgpt_memory', 'chatgpt', 30),
    ...memories('cursor_chat', 'cursor', 30),
    ...others,
  ]) {
    await memory.addMemory({ ...memory_, bulkImport: true });
  }
  // The entries above were added as a bulk import, which has to be finished before the sample is
  // drawn.
  await memory.flushBulkImport();
  await projects.saveProjectsIndex({ projects: [{ id: 'p1', name: 'Diary', isPrivate: true }] });
  const { updateIndex } = await import('../../utils/knowledge/keystones/keystone-index.js');
  await updateIndex(keystoneDir, (index) => {
    index.approved = [
      { id: '2', content: 'Charges 90\nan hour' },
      { id: '1', content: 'Charges 80 an hour', status: 'superseded', supersededBy: '2' },
    ];
  });

  // This reply goes first, since the portrait is written before its fields are read. The blanks
  // around it must not reach the summary.
  provider.reply(` ${PORTRAIT} `);
  replyTo();
  const request = { provider: 'Anthropic', includeKeystones: true, includeTimeline: true };
  const { status, body } = await api.post('/generate-summary', request);
  expect(status).toBe(200);
  // The timeline was asked for too, but no event was added, so it is not reported as used.
  expect(body).toMatchObject({
    summary: PORTRAIT,
    canonicalPromotion: { mode: 'full' },
    extraSourcesUsed: { keystones: true, timeline: false },
  });
  const [lines, extra] = body.rawData.split('\n\n---\n\n');
  // The index holds two approved keystones, yet the total is 1: the superseded one is neither
  // shown nor counted. The line break in the other becomes a space, which keeps it to one line of
  // the list.
  expect(extra).toBe('### Approved Keystones (1 total, 1 shown)\n- Charges 90 an hour');
  const packet = lines.split('\n');
  // The two sources take turns and each begins with its newest entry: 29, 29, then 28.
  expect(packet.slice(0, 3)).toEqual([
    '[type:imported_chatgpt_memory][speaker:user][source:chatgpt] 29 of chatgpt',
    '[type:cursor_chat][speaker:user][source:cursor] 29 of cursor',
    '[type:imported_chatgpt_memory][speaker:user][source:chatgpt] 28 of chatgpt',
  ]);
  // Index 39 is the fortieth line. With two sources in turn that makes 20 from each, numbers 29
  // down to 10, and then the other types follow instead of number 9. The milestone takes up two
  // lines here because one of its breaks is kept.
  expect(packet.slice(39, 44)).toEqual([
    '[type:cursor_chat][speaker:user][source:cursor] 10 of cursor',
    `[type:note][speaker:unknown][source:unknown] ${'x'.repeat(800)}...`,
    '[type:milestone][speaker:unknown][source:unknown] Launched',
    'the boat',
    '[type:note][speaker:unknown][source:unknown] Launched the boat',
  ]);
  expect(lines).not.toContain('Of a project');
  // A generated portrait lies there twice, once without the model's tag and once with it.
  expect(await listSummaries(server)).toEqual([
    [PORTRAIT, false],
    [PORTRAIT, true],
  ]);

  // Of the last one, no copy stays; what the user has saved does.
  await memory.addMemory({ type: 'identity_profile', content: 'My own', tags: [] });
  provider.reply('Ada sails.');
  replyTo();
  await api.post('/generate-summary', request);
  // Sorted because the order of the entries does not matter here. Pairs are compared as joined
  // text, so 'Ada sails.,false' comes before 'Ada sails.,true'.
  expect((await listSummaries(server)).sort()).toEqual([
    ['Ada sails.', false],
    ['Ada sails.', true],
    ['My own', false],
  ]);
});

test('the model learns when things happened, not when they were noted', async () => {
  const { api, memory } = await startProfileServer(KEY);
  for (const [content, date] of [
    ['Learned to sail', '1999'],
    ['Moved to\nthe sea', '2005-06'],
    ['Sold the boat', ''],
  ]) {
    const tags = date ? [`timeline-date:${date}`] : [];
    // All three events are noted at the same moment, so only their date tags can set them apart.
    await memory.addMemory({
      type: 'timeline_event',
      content: content!,
      tags,
      timestamp: '2003-02-01T10:00:00.000Z',
    });
  }
  provider.reply(PORTRAIT);
  replyTo();
  const { body } = await api.post('/generate-summary', { provider: 'anthropic', includeTimeline: true });
  // The newest event comes first, judged by when it happened. The one without a date tag falls
  // back to the day it was noted and so lands between the other two, and each date is shown only
  // as exactly as it was given.
  expect(body.rawData.split('\n\n---\n\n')[1]).toBe(`### Timeline Events (3 most recent)
- [2005-06] Moved to the sea
- [2003-02-01] Sold the boat
- [1999] Learned to sail`);
});

test('an empty answer or a missing key changes nothing', async () => {
  const server = await startProfileServer(KEY);
  const { api, memory } = server;
  await memory.addMemory({ type: 'note', content: 'Likes boats' });
  const missing = (name: string) => ({ status: 400, body: { error: `${name} API key not configured` } });
  // The server has a key for one provider only. A request that names none is answered as one for
  // OpenAI, and 'grok' is reported under the name xAI.
  expect(await api.post('/generate-summary', {})).toEqual(missing('OpenAI'));
  expect(await api.post('/generate-summary', { provider: 'grok' })).toEqual(missing('xAI'));
  provider.reply([]);
  expect(await api.post('/generate-summary', { provider: 'anthropic' })).toMatchObject({ status: 500 });
  provider.reply('{}');
  provider.reply('I cannot do that.');
  // Each error must quote the useless answer, so that the user sees what the model said. The order
  // matches the two replies queued above.
  for (const answer of ['{}', 'I cannot do that.']) {
    const { status, body } = await api.post('/generate-summary', { provider: 'anthropic' });
    expect([status, body.error]).toEqual([500, expect.stringContaining(answer)]);
  }
  provider.fail(401, 'Invalid API key');
  const refused = await api.post('/generate-summary', { provider: 'anthropic' });
  expect(refused).toMatchObject({ status: 500, body: { error: expect.stringContaining('Invalid API key') } });
  // After all these failures neither a summary nor a profile may exist.
  expect(await listSummaries(server)).toEqual([]);
  expect(await api.get('/profile')).toMatchObject({ status: 404 });
});

test('who picks the local model keeps the whole portrait on this machine', async () => {
  let loaded: string | null = null;
  // Starts with no model loaded, so one must be loaded before anything is written, and `loadModel`
  // records which file was chosen.
  const localInference = {
    getStatus: async () => ({ loaded: loaded !== null }),
    listModels: async () => [{ filename: 'a.gguf' }, { filename: 'big-model.gguf' }],
    async loadModel(filename: string) {
      loaded = filename;
    },
    // Gives the same text whatever it is asked, so questions about the fields would get no JSON
    // from it either.
    simpleGenerate: async () => PORTRAIT,
  };
  // 'Big' is no file name. It has to lead to 'big-model.gguf', although another model stands first
  // in the list. The provider key is set as well, so that the provider could be used by mistake.
  const { api, memory, readProfile, writeProfile } = await startProfileServer({
    provider,
    settings: { anthropicApiKey: 'a', lumoraLocalBaseModel: 'Big' },
    localInference: localInference as never,
  });
  await writeProfile({ domain_expertise: ['boats'] });
  await memory.addMemory({ type: 'note', content: 'Likes boats' });
  expect(await api.post('/generate-summary', { provider: 'local' })).toMatchObject({
    status: 200,
    body: { summary: PORTRAIT, canonicalPromotion: { promoted: true, mode: 'full' } },
  });
  expect(loaded).toBe('big-model.gguf');
  // The screen offers to save what it has just shown.
  await api.post('/identity-summary', { summary: PORTRAIT });
  // Covers the writing of the portrait, its promotion and the later save by hand: none of them may
  // send a request to the provider.
  expect(provider.requests).toEqual([]);
  // The domains were stored before the portrait was written and must outlast both promotions.
  expect(await readProfile()).toMatchObject({ domain_expertise: ['boats'] });
});
