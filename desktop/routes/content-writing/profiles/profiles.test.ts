/*
 * Checks the press and tone profile routes over HTTP, with one studio shared by nearly all tests.
 * They run in order and leave their data behind, so a later test can meet profiles from an earlier
 * one. Only the test without a profile starts a server of its own. Answers of the model are
 * prepared with `provider.reply` before the request that uses them.
 */
import { expect, test } from 'vitest';
import { startTestServer } from '../../../server/test-server.js';
import { createContentWritingRoutes } from '../index.js';
import { startStudio } from '../studio-test-server.js';

const studio = await startStudio();
const { get, post, patch } = studio;

test('a press profile keeps what a change does not name', async () => {
  const { profile } = (
    await post('/content/press-profiles', {
      label: ' Zeta ',
      organization: { name: 'Zeta', foundingYear: 1999, other: 'x' },
      mediaContact: { name: 'Jo', phone: '1' },
    })
  ).body;
  // The label is trimmed, the year turned into text, and a missing field comes back as an empty
  // string.
  expect(profile).toMatchObject({ label: 'Zeta', organization: { foundingYear: '1999', industry: '' } });
  await post('/content/press-profiles', { label: 'Alpha' });
  // A blank label leaves the old one standing, but an empty phone number does clear the field. The
  // name is not mentioned and so must stay.
  const changed = await patch(`/content/press-profiles/${profile.id}`, {
    label: ' ',
    mediaContact: { phone: '' },
  });
  expect(changed.body.profile).toMatchObject({ label: 'Zeta', mediaContact: { name: 'Jo', phone: '' } });
  const { profiles } = (await get('/content/press-profiles')).body;
  // Zeta was created first, so this order comes from sorting by label.
  expect(profiles.map(({ label }: { label: string }) => label)).toEqual(['Alpha', 'Zeta']);
  expect((await studio.delete(`/content/press-profiles/${profile.id}`)).body).toEqual({ success: true });
  expect((await patch(`/content/press-profiles/${profile.id}`, {})).status).toBe(404);
  expect((await post('/content/press-profiles', { label: '   ' })).status).toBe(400);
});

test('tone profiles are listed by type and deleted', async () => {
  // The null stands for a damaged entry, which the list must leave out.
  const profiles = [
    { id: 'tp_blog', writingType: 'blog' },
    null,
    { id: 'tp_press', writingType: 'press_release' },
  ];
  await studio.writeStudioFile('tone-profiles.json', { profiles });
  const list = async (query = '') =>
    (await get(`/content/tone-profiles${query}`)).body.profiles.map(({ id }: { id: string }) => id);
  // An empty type filters nothing, just like no type at all.
  expect(await list('?writingType=')).toEqual(['tp_blog', 'tp_press']);
  expect(await list('?writingType=blog')).toEqual(['tp_blog']);
  expect((await studio.delete('/content/tone-profiles/tp_blog')).status).toBe(200);
  expect(await list()).toEqual(['tp_press']);
  expect((await studio.delete('/content/tone-profiles/tp_blog')).status).toBe(404);
  // An id of the wrong form is a 400, while the well-formed but already deleted one above is a
  // 404.
  expect((await studio.delete('/content/tone-profiles/tp_a')).status).toBe(400);
});

test('without a profile nothing is read or written', async () => {
  // Throws as openStudio must expect it to, which turns this into the 503 below.
  const getProfileDir = () => {
    throw new Error('No profile');
  };
  const { post } = await startTestServer(
    createContentWritingRoutes({ getProfileDir, debugLog() {} } as never),
  );
  expect(await post('/content/pieces')).toEqual({ status: 503, body: { error: 'No active profile' } });
});

test('samples become a profile of how somebody writes', async () => {
  const analyze = (samples: unknown, more = {}) =>
    studio.post('/content/tone-profiles', { writingType: 'blog', samples, ...more });
  // The five long samples alone come to 40,000 characters, yet the profile may report only 30,000
  // from five samples.
  const samples = [...Array(5).fill('x'.repeat(8000)), 'too short', 'y'.repeat(100)];
  // The JSON must be found even with a fence and talk around it.
  studio.provider.reply('The profile:\n```json\n{"summary": "Calm"}\n```\nThat is all.');
  const { profile } = (await analyze(samples)).body;
  expect(profile).toMatchObject({
    id: expect.stringMatching(/^tp_[\w-]{20,}$/),
    label: 'blog voice',
    profile: { summary: 'Calm' },
    sampleSize: 5,
    sampleCharCount: 30_000,
    model: expect.any(String),
  });
  // tp_press is still stored from the test above, so the new profile has to come before it.
  expect((await studio.get('/content/tone-profiles')).body.profiles[0]).toEqual(profile);

  // This parses as JSON but is no object, so it is refused with no parse error to report.
  studio.provider.reply('["Calm"]');
  expect(await analyze(samples)).toMatchObject({
    status: 502,
    body: { parseError: null, rawPreview: '["Calm"]' },
  });
  // One character short of enough.
  expect(await analyze(['x'.repeat(99)])).toMatchObject({ status: 400 });
  expect(await analyze(samples, { writingType: 'poem' })).toMatchObject({
    body: { error: 'writingType must be one of: blog, press_release' },
  });
});
