import { createHash } from 'node:crypto';
import { afterAll, beforeEach, expect, test } from 'vitest';
import { localDay } from '#shared/values/local-day.js';
import { startFakeProvider } from '../../testing/fake-provider.js';
import { updateIndex } from '../../utils/knowledge/keystones/keystone-index.js';
import { startProfileServer } from './profile-test-server.js';

const provider = await startFakeProvider();
afterAll(() => provider.stop());
beforeEach(() => provider.reset());

const KEY = { settings: { anthropicApiKey: 'a' }, provider };
const today = () => localDay(Date.now());
const withSummary = (markdown: string, core = {}) => ({
  core_profile: { ai_summary: { markdown, bullets: [] }, ...core },
});

test('a new user exports a whole profile that knows nothing of them yet', async () => {
  const { api } = await startProfileServer({ settings: { userName: 'Ada' } });
  const { status, body } = await api.post('/export-profile', { includeKeystones: true });
  expect(status).toBe(200);
  expect(Object.keys(body)).toEqual(['kestrelbAY_profile']);
  expect(body.kestrelbAY_profile).toMatchObject({
    generation_method: 'layer_1_automatic',
    core_profile: { ai_summary: { markdown: '', bullets: [] }, name: 'Ada', primary_focus: '' },
    communication_style: { tone: '' },
    provenance: { model: 'unknown', app_version: '1.2.3' },
    metadata: { memories_analyzed: 0, data_sources: [], time_range: { end: today() }, raw_data_size: '~0KB' },
    confidence: { score: 0.3 },
  });
  expect(body.kestrelbAY_profile).not.toHaveProperty('keystones');
});

test('an export tells what it rests on, and can be checked by its digest', async () => {
  const { api, memory, writeProfile, keystoneDir } = await startProfileServer();
  await writeProfile({
    generated_at: '2026-01-01T00:00:00.000Z',
    guided_inputs: [{ id: 'name' }],
    working_patterns: {},
    section_freshness: {},
    dynamic_context: { today_focus: 'sanding' },
  });
  const cv = 'Curriculum vitae\nDegree in boats, Leeds\nSkills: welding, casting; C - tea\nWork:\nFoundry';
  for (const entry of [
    { type: 'document_chunk', content: cv, tags: ['source:docs'], timestamp: '1970-01-01T00:00:00.000Z' },
    { type: 'note', content: 'old', tags: ['source:docs', 'x'], timestamp: '2004-06-01T00:00:00.000Z' },
    { type: 'note', content: 'new', tags: [], timestamp: '2020-06-01T12:00:00.000Z' },
  ]) {
    await memory.addMemory(entry);
  }
  await updateIndex(keystoneDir, (index) => {
    index.approved = [
      { id: '1', content: 'Lives by the sea' },
      { id: '2', content: 'Ship it', projectId: 'boat' },
    ];
  });

  const { body } = await api.post('/export-profile', { includeKeystones: true });
  const { keystones, ...profile } = body.kestrelbAY_profile;
  expect(profile).toMatchObject({
    generated_at: '2026-01-01T00:00:00.000Z',
    generation_method: 'layer_2_guided',
    working_patterns: {},
    dynamic_context: { today_focus: 'sanding' },
    resume_data: { education: ['in boats, Leeds'], experience: [], skills: ['welding', 'casting', 'tea'] },
    metadata: { data_sources: ['Docs'], time_range: { start: '2020-06-01', end: '2020-06-01' } },
  });
  expect(profile).not.toHaveProperty('section_freshness');
  expect(keystones).toMatchObject([
    { content: 'Lives by the sea', category: 'identity', status: 'active', supersededBy: null },
  ]);

  const { schema_version, normalized_at, content_sha256, ...metadata } = profile.metadata;
  const signed = JSON.stringify({ ...profile, metadata });
  expect(content_sha256).toBe(createHash('sha256').update(signed).digest('hex'));

  const { content } = (await api.post('/export-profile?format=MARKDOWN', { includeKeystones: true })).body;
  expect(content).toContain('\n\n## Keystones\n- Lives by the sea');
});

test('a profile that was to be begun anew is told by what is remembered', async () => {
  const { api, memory, writeProfile } = await startProfileServer();
  await memory.updateIdentitySummary('# About\n1. **Ada** builds boats\n- likes tea\n* Likes tea');
  const placeholder = 'User requested a profile reset — field empty pending completion of wizard.';
  await writeProfile(withSummary(placeholder, { micro_prompt: 'Old' }));
  const { core_profile } = (await api.get('/export-profile?format=pdf')).body.kestrelbAY_profile;
  expect(core_profile.ai_summary.bullets).toEqual(['# About', 'Ada builds boats', 'likes tea']);
  expect(core_profile).not.toHaveProperty('micro_prompt');
});

test('every export tells what the user has corrected since its prose was written', async () => {
  const { api, writeProfile } = await startProfileServer();
  const painter = withSummary('Ada paints.');
  Object.assign(painter.core_profile.ai_summary, { bullets: ['Ada — Painter'] });
  await writeProfile({ ...painter, generated_at: '2026-01-01T00:00:00.000Z' });
  await api.post('/profile/guided/apply', { answers: [{ id: 'domains', text: 'boats; sails' }] });
  const { content } = (await api.get('/export-profile?format=markdown')).body;
  const told = /^Ada paints\.\n\n.*holds over the text above:\n- Domain expertise: boats; sails$/m;
  expect(content).toMatch(told);
  const { body } = await api.get('/export-profile');
  expect(body.kestrelbAY_profile.core_profile.ai_summary).toEqual({
    markdown: expect.stringMatching(told),
    bullets: ['Domains: boats, sails'],
  });

  await api.post('/profile/guided/apply', { answers: [{ id: 'domains', text: '' }] });
  const emptied = (await api.get('/export-profile?format=markdown')).body.content;
  expect(emptied).toContain('- Domain expertise: no longer given');
});

const PROSE = 'Ada builds boats for Acme Yachts in Leeds.';

test('what the user wants private leaves every text of the profile', async () => {
  const { api, writeProfile } = await startProfileServer(KEY);
  await writeProfile({
    ...withSummary(PROSE, { micro_prompt: `I'm Ada of Acme Yachts.` }),
    tools_and_workflows: { custom_tools: ['acme yachts planner', 'relearned'] },
  });
  const findings = {
    replacements: [{ index: 0, scrubbed: 'Ada builds boats for [redacted] in Leeds.' }],
    redacted_terms: ['Acme', 'Acme Yachts', 'redacted', 'LEEDS', 'learned', 'Ad'],
  };
  provider.reply(`\`\`\`json\n${JSON.stringify(findings)}\n\`\`\``);
  const redact = { organizations: true, preserveTerms: ' Leeds,, Ada' };
  const { body } = await api.post('/export-profile', { redact });
  expect(body.kestrelbAY_profile).toMatchObject({
    core_profile: {
      ai_summary: { markdown: 'Ada builds boats for [redacted] in Leeds.' },
      micro_prompt: "I'm Ada of [redacted].",
    },
    tools_and_workflows: { custom_tools: ['[redacted] planner', 'relearned'] },
  });
  expect(body._scrubStatus).toEqual({
    attempted: true,
    scanned: 5,
    scrubbed: 1,
    consistency_sweep_terms: 5,
    consistency_sweep_replacements: 2,
  });
  expect(JSON.stringify(provider.requests[0]?.body)).toContain('  - Leeds\\n  - Ada\\n');
});

test('no format holds what is known to be private, whatever a model writes into it', async () => {
  const { api, writeProfile } = await startProfileServer(KEY);
  await writeProfile({
    ...withSummary(PROSE),
    domain_expertise: ['yachts', 'Leeds'],
    tools_and_workflows: { notes: 'Paid by Acme Yachts' },
  });
  // The model forgets to name the town among the terms.
  const findings = {
    replacements: [{ index: 0, scrubbed: 'Ada builds boats for [redacted] in [redacted].' }],
    redacted_terms: ['Acme Yachts'],
  };
  provider.reply(JSON.stringify(findings));
  provider.reply("I'm Ada and build boats in\nLeeds for Acme\nYachts.");
  const ask = { redact: { locations: true, organizations: true }, listRemoved: true };
  const short = await api.post('/export-profile', { ...ask, format: 'micro_prompt' });
  expect(short.body).toMatchObject({
    content: "I'm Ada and build boats in\n[redacted] for [redacted].",
    scrubStatus: {
      scrubbed: 1,
      removed: [
        { text: 'Acme Yachts', count: 3, sweptCount: 2 },
        { text: 'Leeds', count: 3, sweptCount: 2 },
      ],
    },
  });
  // All formats tell the same: no model is asked anew.
  const whole = await api.post('/export-profile', ask);
  expect(whole.body.kestrelbAY_profile).toMatchObject({
    domain_expertise: ['yachts', '[redacted]'],
    tools_and_workflows: { notes: 'Paid by [redacted]' },
  });
  expect(provider.requests).toHaveLength(2);
});

test('a short text is looked at as well', async () => {
  const { api, writeProfile } = await startProfileServer(KEY);
  await writeProfile({
    core_profile: { profession: 'Nurse in Bergen' },
    communication_style: { tone: 'warm' },
  });
  provider.reply('{"replacements": [], "redacted_terms": ["Bergen"]}');
  const { body } = await api.post('/export-profile', { redact: { locations: true } });
  expect(JSON.stringify(provider.requests[0]?.body)).toContain('Nurse in Bergen');
  expect(body.kestrelbAY_profile).toMatchObject({
    core_profile: { profession: 'Nurse in [redacted]' },
    communication_style: { tone: 'warm' },
  });
});

test.each([
  ['{"replacements": [], "redacted_terms": []}', {}, 'nothing_flagged'],
  ['{"replacements": [{"index": 0, "scru', { outOfTokens: true }, 'llm_error:unreadable answer'],
  ['I found nothing.', {}, 'llm_error:unreadable answer'],
  ['', {}, 'empty_response'],
])('a scrub that came to the answer %j says so', async (answer, options, reason) => {
  const { api, writeProfile } = await startProfileServer(KEY);
  await writeProfile(withSummary(PROSE));
  provider.reply(answer ? answer : [], options);
  const { body } = await api.post('/export-profile?format=markdown', { redact: { personal: true } });
  expect(body.content).toContain(PROSE);
  expect(body.scrubStatus).toMatchObject({ attempted: true, scrubbed: 0, reason });
});

test('the short text is the stored one, unless it tells what the user wants private', async () => {
  const { api, writeProfile } = await startProfileServer(KEY);
  await writeProfile(withSummary(PROSE, { micro_prompt: 'I build boats for Acme Yachts.' }));
  const stored = await api.post('/export-profile', { format: 'micro', redact: { preserveTerms: 'Ada' } });
  expect(stored.body).toEqual({
    format: 'micro_prompt',
    content: 'I build boats for Acme Yachts.',
    generated_at: expect.any(String),
  });
  expect(provider.requests).toEqual([]);

  provider.reply('{"replacements": [], "redacted_terms": ["Acme Yachts"]}');
  provider.reply('I build boats.');
  const scrubbed = await api.post('/export-profile', { format: 'micro', redact: { organizations: true } });
  expect(scrubbed.body).toMatchObject({ content: 'I build boats.', scrubStatus: { attempted: true } });
  expect(JSON.stringify(provider.requests[1]?.body)).not.toContain('Acme');

  const withoutModel = await startProfileServer();
  expect(await withoutModel.api.get('/export-profile?format=microprompt')).toEqual({
    status: 502,
    body: { error: 'Failed to generate micro_prompt (no LLM configured or call failed)' },
  });
});

test('whoever asks for the short text again pays no model for the same words, until the profile changes', async () => {
  const { api } = await startProfileServer(KEY);
  const ask = async () => (await api.get('/export-profile?format=micro')).body.content;
  await api.post('/profile', { kestrelbAY_profile: withSummary(PROSE) });
  provider.reply('I build boats.');
  expect([await ask(), await ask()]).toEqual(['I build boats.', 'I build boats.']);
  await api.post('/profile', { kestrelbAY_profile: withSummary('Ada paints.') });
  provider.reply('I paint.');
  expect(await ask()).toBe('I paint.');
});
