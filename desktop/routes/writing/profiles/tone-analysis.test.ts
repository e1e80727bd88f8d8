/*
 * Sends samples to the tone analysis route with a scripted model reply, so that the limits on
 * samples and the reading of the reply can be checked exactly. Each reply is queued before the
 * request that uses it.
 */
import { expect, test } from 'vitest';
import { startWriting } from '../writing-test-server.js';

const writing = await startWriting();

test('samples become a profile of how somebody writes', async () => {
  const analyze = (samples: unknown, more = {}) =>
    writing.post('/content/tone-profiles', { writingType: 'blog', samples, ...more });
  // Five samples are cut from 8000 to 6000 characters and fill the 30,000 exactly. "too short" is
  // filtered out, and the 100 y's are long enough but would make 30,100.
  const samples = [...Array(5).fill('x'.repeat(8000)), 'too short', 'y'.repeat(100)];
  writing.provider.reply('The profile:\n```json\n{"summary": "Calm"}\n```\nThat is all.');
  const { profile } = (await analyze(samples)).body;
  expect(profile).toMatchObject({
    id: expect.stringMatching(/^tp_[\w-]{20,}$/),
    label: 'blog voice',
    profile: { summary: 'Calm' },
    sampleSize: 5,
    sampleCharCount: 30_000,
    model: expect.any(String),
  });
  expect((await writing.get('/content/tone-profiles')).body.profiles[0]).toEqual(profile);

  // Valid JSON, but a list and not an object: it is refused with no parse error to report.
  writing.provider.reply('["Calm"]');
  expect(await analyze(samples)).toMatchObject({
    status: 502,
    body: { parseError: null, rawPreview: '["Calm"]' },
  });
  // One character below the shortest sample that is accepted.
  expect(await analyze(['x'.repeat(99)])).toMatchObject({ status: 400 });
  expect(await analyze(samples, { writingType: 'poem' })).toMatchObject({
    body: { error: 'writingType must be one of: blog, press_release' },
  });
});
