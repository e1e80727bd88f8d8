/*
 * Checks image generation from the request to the file on disk, with a fake in place of OpenAI,
 * Google and xAI. Replies are queued first, then an image is asked for directly or through a chat
 * in which a model calls the tool, and finally the answer, the files and the requests the fake
 * received are compared. One server with its settings serves all tests, so a test that changes a
 * setting puts it back, except for the Google key, which is saved anew before each.
 */
import { readdir, readFile, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { afterAll, beforeEach, expect, test } from 'vitest';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import { startTestServer } from '../server/test-server.js';
import { startFakeProvider } from '../testing/fake-provider.js';

const provider = await startFakeProvider();
// Set before the server starts, so that its calls go to the fake from the beginning.
Object.assign(process.env, provider.env);
const api = await startTestServer({ settings: { openaiApiKey: 'openai-secret', xaiApiKey: 'xai-secret' } });
const projectsPath = join(api.profileDir, 'projects');
afterAll(() => provider.stop());
beforeEach(async () => {
  provider.reset();
  await api.host.settings.saveSettings({ googleApiKey: 'google-secret' });
});

/** The beginning of a PNG file, which tells its size. */
const PNG = Buffer.from('89504e470d0a1a0a0000000d49484452000004000000070008020000', 'hex');
const drawn = { data: [{ b64_json: PNG.toString('base64') }] };
const JPEG = Buffer.from('ffd8ffc000110801000200030111000211010311', 'hex');
/**
 * Gemini wraps its picture in candidates and parts and names the type itself, whereas OpenAI and
 * xAI share the plain shape of `drawn`.
 */
const drawnByGemini = {
  candidates: [
    { content: { parts: [{ inlineData: { mimeType: 'image/jpeg', data: JPEG.toString('base64') } }] } },
  ],
};
/**
 * OpenAI is the default here; a `provider` in the request overrides it.
 */
const generate = (request: JsonRecord) => api.post('/image-gen/generate', { provider: 'openai', ...request });

test('an image is drawn, kept and recorded, and two at once keep their own files', async () => {
  // Each reply answers one request, so two drawings at once need two.
  provider.replyRaw(drawn);
  provider.replyRaw(drawn);
  // The model name is unknown and must give way to the default. The spaces around the prompt are
  // cut off before it is sent, and the file name keeps only lower-case words joined by single
  // hyphens.
  const request = { prompt: ' A Kestrel -- over the Bay! ', size: '1024x1792', model: 'dall-e-9' };
  const [{ status, body }, second] = await Promise.all([generate(request), generate(request)]);
  expect(status).toBe(200);
  expect(body).toEqual({
    success: true,
    projectId: 'profile',
    filePath: join('generated-images', body.fileName),
    fullPath: join(projectsPath, 'generated-images', body.fileName),
    fileName: expect.stringMatching(/^\d+_a-kestrel-over-the-bay\.png$/),
    fileSize: PNG.length,
    dimensions: { width: 1024, height: 1792 },
    provider: 'openai',
    model: 'gpt-image-2.6-flare',
    mimeType: 'image/png',
  });
  // Both requests have the same prompt and may fall into the same millisecond, yet neither may
  // overwrite the other's file.
  expect(second.body.fileName).not.toBe(body.fileName);
  expect(await readFile(body.fullPath)).toEqual(PNG);
  const { filePath, projectId } = body;
  // `filePath` and `projectId` from the answer must be enough to fetch the picture again, without
  // the full path.
  const shown = await api.request(`/fs/raw?${new URLSearchParams({ filePath, projectId })}`);
  expect(Buffer.from(await shown.arrayBuffer())).toEqual(PNG);
  expect((await api.get('/media/library')).body.images).toContainEqual(
    expect.objectContaining({ filePath, projectId, type: 'generated' }),
  );
  expect(provider.requests[0]!.body).toEqual({
    model: 'gpt-image-2.6-flare',
    prompt: 'A Kestrel -- over the Bay!',
    n: 1,
    size: '1024x1792',
    quality: 'auto',
  });
});

test('each provider is asked in its own way', async () => {
  // Replies are addressed to a provider here, because each expects its own format.
  provider.replyRaw(drawn, { to: 'openai' });
  provider.replyRaw(drawn, { to: 'xai' });
  provider.replyRaw(drawnByGemini, { to: 'google' });
  // The prompt has no letter or digit to name a file by, so the name falls back to 'image', as the
  // end of this test checks.
  await generate({ prompt: '?!', model: 'gpt-image-2.6-sunburst', quality: 'low' });
  await generate({ prompt: 'Fog', provider: 'grok', size: '1792x1024' });
  const { body } = await generate({ prompt: 'Fog', provider: 'gemini', size: '1792x1024' });
  // The size asked for was 1792x1024, but the answer gives 512 by 256: the dimensions are read
  // from the picture itself.
  expect(body).toMatchObject({
    fileName: expect.stringMatching(/^\d+_fog\.jpg$/),
    mimeType: 'image/jpeg',
    dimensions: { width: 512, height: 256 },
    model: 'gemini-nano-banana-2.1',
  });
  // The bodies are compared whole. The size asked of Grok and Gemini is not passed on, and OpenAI
  // gets no `size` when none was given.
  expect(provider.requests.map((request) => request.body)).toEqual([
    { model: 'gpt-image-2.6-sunburst', prompt: '?!', n: 1, quality: 'low' },
    { model: 'grok-imagine-image', prompt: 'Fog', n: 1, response_format: 'b64_json' },
    {
      contents: [{ role: 'user', parts: [{ text: 'Fog' }] }],
      generationConfig: { responseModalities: ['IMAGE'] },
    },
  ]);
  expect(await readdir(join(projectsPath, 'generated-images'))).toContainEqual(
    expect.stringMatching(/^\d+_image\.png$/),
  );
});

// Older wishes are translated: the retired model becomes the provider's current one, and for
// OpenAI 'hd' becomes 'high' and 'standard' becomes 'auto'. Gemini is sent no quality at all.
test.each([
  ['openai', { model: 'dall-e-3', quality: 'hd' }, 'gpt-image-2.6-flare', 'high'],
  ['openai', { model: 'dall-e-3', quality: 'standard' }, 'gpt-image-2.6-flare', 'auto'],
  ['gemini', { model: 'imagen-4.0-generate-001' }, 'gemini-nano-banana-2.1', undefined],
])('%s draws what %j asks for, though that model has ended', async (id, wish, model, quality) => {
  provider.replyRaw(id === 'gemini' ? drawnByGemini : drawn);
  const { body } = await generate({ prompt: 'Fog', provider: id, ...wish });
  expect(body.model).toBe(model);
  expect(provider.requests[0]).toMatchObject({ model });
  expect(provider.requests[0]!.body.quality).toBe(quality);
});

test('each picture is booked with its price', async () => {
  const usage = { input_tokens: 100, output_tokens: 1000, total_tokens: 1100 };
  provider.replyRaw({ ...drawn, usage }, { to: 'openai' });
  // This reply reports no usage, so the picture is booked at a flat 0.02, while the other two are
  // priced by their tokens.
  provider.replyRaw(drawn, { to: 'xai' });
  const usageMetadata = { promptTokenCount: 100, candidatesTokenCount: 1120, totalTokenCount: 1220 };
  provider.replyRaw({ ...drawnByGemini, usageMetadata }, { to: 'google' });
  for (const id of ['openai', 'grok', 'gemini']) await generate({ prompt: 'Fog', provider: id });
  const { entries } = (await api.get('/usage/list?limit=3')).body;
  // The list runs from newest to oldest, the reverse of the order in which the pictures were
  // drawn. `closeTo` allows for rounding in the token prices.
  expect(entries).toEqual([
    expect.objectContaining({ model: 'gemini-nano-banana-2.1', cost: expect.closeTo(0.03375, 6) }),
    expect.objectContaining({ model: 'grok-imagine-image', cost: 0.02, feature: 'image-gen' }),
    expect.objectContaining({ model: 'gpt-image-2.6-flare', cost: expect.closeTo(0.0305, 6) }),
  ]);
});

test('no provider draws an address that the user wants masked, no file is called by it, and the user is told', async () => {
  await api.host.settings.saveSettings({ redactPII: true });
  provider.replyRaw(drawn, { to: 'openai' });
  provider.replyRaw(drawn, { to: 'xai' });
  provider.replyRaw(drawnByGemini, { to: 'google' });
  for (const id of ['openai', 'grok', 'gemini']) {
    const { body } = await generate({ prompt: 'A card for ada@example.org', provider: id });
    // The file name is built from the masked prompt, so the address doesn't end up on disk either.
    expect(body.fileName).toMatch(/^\d+_a-card-for-email\.(png|jpg)$/);
    expect(body.notice).toBe("The address was masked, as your settings ask: the picture doesn't show it.");
  }
  // Later tests share these settings and expect their prompts unmasked.
  await api.host.settings.saveSettings({ redactPII: false });
  // OpenAI and xAI carry the prompt under 'prompt', Gemini under 'text'; the pattern takes
  // whichever is there.
  const prompts = provider.requests.map(
    ({ body }) => JSON.stringify(body).match(/"(?:prompt|text)":"(.*?)"/)?.[1],
  );
  expect(prompts).toEqual(Array(3).fill('A card for [EMAIL]'));
});

test('a model that has a masked address drawn learns that it is missing, and not the address', async () => {
  await api.host.settings.saveSettings({ redactPII: true, anthropicApiKey: 'anthropic-secret' });
  // The model saw a placeholder instead of the address and passes it on in its tool call. Three
  // replies are needed in turn: the call, the picture, and the closing words after the tool's
  // result.
  const card = { tool: 'generate_image', arguments: { prompt: 'A card for [EMAIL 1]' } };
  provider.reply([card], { to: 'anthropic' });
  provider.replyRaw(drawn, { to: 'openai' });
  provider.reply('Here is the card.', { to: 'anthropic' });
  const messages = [{ role: 'user', content: 'Draw a card for ada@example.org' }];
  await api.post('/chat/continue', { messages, model: 'claude-sonnet-5' });
  await api.host.settings.saveSettings({ redactPII: false, anthropicApiKey: '' });
  // The last request is the one that carries the tool's result back to the model.
  const told = JSON.stringify(provider.requests.at(-1)!.body);
  expect(told).toContain('The address was masked');
  // The pattern allows one character or none between the two words, so it also catches an address
  // whose @ was replaced, as in a file name.
  expect(told).not.toMatch(/ada.?example/);
});

test('a model that names no provider gets its picture from one that has a key', async () => {
  // With the OpenAI key gone, the tool has to settle on another provider; the only picture queued
  // is Google's.
  await api.host.settings.saveSettings({ openaiApiKey: '', anthropicApiKey: 'anthropic-secret' });
  provider.reply([{ tool: 'generate_image', arguments: { prompt: 'Fog' } }], { to: 'anthropic' });
  provider.replyRaw(drawnByGemini, { to: 'google' });
  provider.reply('Here it is.', { to: 'anthropic' });
  const messages = [{ role: 'user', content: 'Draw fog' }];
  await api.post('/chat/continue', { messages, model: 'claude-sonnet-5' });
  await api.host.settings.saveSettings({ openaiApiKey: 'openai-secret', anthropicApiKey: '' });
  expect(JSON.stringify(provider.requests.at(-1)!.body)).toContain('gemini-nano-banana-2.1');
});

test('a model is told once why there is no picture', async () => {
  await api.host.settings.saveSettings({ anthropicApiKey: 'anthropic-secret' });
  provider.reply([{ tool: 'generate_image', arguments: { prompt: 'Fog' } }], { to: 'anthropic' });
  provider.replyRaw({ error: { message: 'Out of paint' } }, { to: 'openai', status: 500 });
  provider.reply('There is no picture.', { to: 'anthropic' });
  const messages = [{ role: 'user', content: 'Draw fog' }];
  await api.post('/chat/continue', { messages, model: 'claude-sonnet-5' });
  await api.host.settings.saveSettings({ anthropicApiKey: '' });
  // The `g` flag makes `match` return every occurrence, so a message repeated within the tool's
  // result would fail here.
  expect(JSON.stringify(provider.requests.at(-1)!.body).match(/Out of paint/g)).toHaveLength(1);
});

test('an image for a project lies in its folder, also before there is one', async () => {
  const { id: projectId } = (await api.post('/projects/create', { projectName: 'Harbour' })).body;
  const folderName = (await readdir(projectsPath)).find((name) => /harbour/i.test(name));
  const folder = join(projectsPath, folderName!);
  // The project stays known while its folder is gone, so keeping the image has to create the
  // folder again.
  await rm(folder, { recursive: true });
  provider.replyRaw(drawn);
  const { body } = await generate({ prompt: 'Fog', projectId });
  expect(await readFile(body.fullPath)).toEqual(PNG);
  // For a project, `filePath` is relative to the project's own folder, not to the folder of all
  // projects.
  expect(body.fullPath).toBe(join(folder, body.filePath));
  expect(await generate({ prompt: 'Fog', projectId: 'gone' })).toEqual({
    status: 404,
    body: { error: 'Project not found' },
  });
  // Just the first drawing reached the provider: an unknown project is refused before a picture is
  // paid for.
  expect(provider.requests).toHaveLength(1);
});

test('an image that comes after its project was deleted brings no folder back', async () => {
  const { id: projectId } = (await api.post('/projects/create', { projectName: 'Quay' })).body;
  expect(await readdir(projectsPath)).toContain('quay');
  let answer = () => {};
  // The reply waits for this promise. Its executor runs at once, so `answer` is the real resolver
  // before anything can call it.
  provider.replyRaw(drawn, { after: new Promise<void>((resolve) => (answer = resolve)) });
  const drawing = generate({ prompt: 'Fog', projectId });
  // The project may be deleted only after the request is out; sooner, the refusal would come from
  // the check made before drawing.
  await expect.poll(() => provider.requests.length).toBe(1);
  await api.delete(`/projects/${projectId}`);
  answer();
  expect(await drawing).toEqual({ status: 404, body: { error: 'Project not found' } });
  // Saving the late picture would have to create the folder, so its absence shows that the project
  // is looked up again after the drawing.
  expect(await readdir(projectsPath)).not.toContain('quay');
});

test('only providers with a key are offered', async () => {
  // The key needs no restoring here, as `beforeEach` saves it before the next test.
  await api.host.settings.saveSettings({ googleApiKey: '' });
  const { providers } = (await api.get('/image-gen/providers')).body;
  expect(providers.map(({ id }: { id: string }) => id)).toEqual(['openai', 'grok']);
  expect(await generate({ prompt: 'Fog', provider: 'gemini' })).toEqual({
    status: 400,
    body: { error: 'Google API key not configured' },
  });
});

test.each([
  [{ prompt: ' ' }, 'Prompt is required and must be a non-empty string'],
  [{ prompt: 'Fog', provider: 'constructor' }, "Provider must be 'openai', 'gemini', or 'grok'"],
])('%j is refused', async (request, error) => {
  expect(await generate(request)).toEqual({ status: 400, body: { error } });
});

const BLOCKED = 'Image generation blocked by content policy';
// Each row gives the provider, the status and error it sends, and the status and text the user
// gets. The two statuses can differ: a 400 whose code speaks of a billing limit is told as 429,
// and a rejected key, 401, as 500.
test.each([
  ['openai', 429, { message: 'Slow down' }, 429, 'OpenAI billing or quota limit reached'],
  [
    'openai',
    400,
    { message: 'No', code: 'billing_hard_limit_reached' },
    429,
    'OpenAI billing or quota limit reached',
  ],
  ['openai', 400, { message: 'No', code: 'content_policy_violation' }, 400, BLOCKED],
  [
    'openai',
    403,
    { message: 'Your organization must be verified' },
    403,
    /^OpenAI organization verification required to use gpt-image-2\.6-flare\./,
  ],
  ['gemini', 429, { message: 'Slow down' }, 429, 'Google API quota limit reached'],
  ['gemini', 400, { message: 'Stopped by SAFETY' }, 400, BLOCKED],
  ['grok', 400, { message: 'Against our content policy' }, 400, BLOCKED],
  ['grok', 500, { message: 'Out of paint' }, 500, /^Failed to generate image: Out of paint \(Wait a few/],
  ['grok', 401, { message: 'No such key' }, 500, /: No such key \(Put in a working key under/],
])('a refusal of %s with %i and %j is told as such', async (id, sent, error, status, told) => {
  provider.replyRaw({ error }, { status: sent });
  const answer = await generate({ prompt: 'Fog', provider: id });
  // `details` keeps the provider's own words, also where `error` replaces them with a general
  // sentence.
  expect(answer).toMatchObject({ status, body: { details: error.message } });
  // A plain string has to occur somewhere in the message, while the patterns also pin down its
  // beginning or the advice added in brackets.
  expect(answer.body.error).toMatch(told);
});

test('an empty answer is no image', async () => {
  // The provider reports success but sends no picture, which must end in an error and not in an
  // empty file.
  provider.replyRaw({});
  expect(await generate({ prompt: 'Fog', provider: 'gemini' })).toEqual({
    status: 500,
    body: { error: 'Gemini did not return an image. Try a different prompt.' },
  });
});
