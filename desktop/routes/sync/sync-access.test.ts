/*
 * Checks who reaches the sync routes and what they get there: pairing, signatures, repeated
 * requests, unpairing, provider keys and the loss of the stored state. The tests share one running
 * server and its profile, while a new phone is paired before each of them. Devices therefore pile
 * up, and a test finds its own by id. The test phone signs what it sends, and a test that needs a
 * bad request overrides the signed parts or sends raw headers.
 */
import { execFileSync } from 'node:child_process';
import { once } from 'node:events';
import { open, rm, writeFile } from 'node:fs/promises';
import { get } from 'node:http';
import { join } from 'node:path';
import { beforeEach, expect, test } from 'vitest';
import { AUTH_HEADER } from '../../security/api-auth.js';
import { openSyncState } from '../../utils/sync/phone/sync-state.js';
import { pairPhone, startPhoneSync, type TestPhone } from './test-phone.js';

const { server, beginPairing, pairNewPhone } = await startPhoneSync({ anthropicApiKey: 'sk-secret' });
let phone: TestPhone;
beforeEach(async () => {
  phone = await pairNewPhone();
});

const findDevice = async ({ deviceId }: TestPhone) =>
  (await server.get('/sync/devices')).body.devices.find((device: TestPhone) => device.deviceId === deviceId);

test('a pairing code serves one phone, also when somebody plays its request back', async () => {
  const payload = await beginPairing();
  // The second call waits for the first, so it repeats a request that has been answered already.
  // It gets the same device, not a second one.
  const [first, again] = [await pairPhone(payload), await pairPhone(payload)];
  expect(again.deviceId).toBe(first.deviceId);
  expect(await findDevice(first)).toMatchObject({ name: 'Pocket', revoked: false, lastSyncAt: null });
  expect((await pairPhone(payload, 'Tablet')).deviceId).toBeUndefined();
  // Another phone of the same name asks in the same words.
  await first.request('/sync/manifest');
  // Once the first phone has made a signed request, even the identical pairing request returns no
  // device.
  expect((await pairPhone(payload)).deviceId).toBeUndefined();

  const guessed = await beginPairing();
  const wrongKey = Buffer.alloc(32).toString('base64');
  // One attempt with a wrong key spends the code, so the right key fails after it too.
  expect((await pairPhone({ ...guessed, syncKey: wrongKey })).deviceId).toBeUndefined();
  expect((await pairPhone(guessed)).deviceId).toBeUndefined();
});

// The signed path has to include the query, so the first case fails for want of `?galaxyWanted=1`.
// 301 seconds is one more than the five minutes that a signature lasts. NaN makes every
// greater-than comparison false, so a plain check for too large a difference would let it through.
test.each<[string, Parameters<TestPhone['request']>[1]]>([
  ['signature', { signedPath: '/sync/changes' }],
  ['signature', { method: 'POST', signedPath: '/sync/manifest' }],
  ['clock', { timestamp: Date.now() - 301_000 }],
  ['clock', { timestamp: Number.NaN }],
])('what was not signed as it arrives is refused: %s, %j', async (reason, request) => {
  expect(await phone.request('/sync/changes?galaxyWanted=1', request)).toMatchObject({
    status: 401,
    body: { reason },
  });
});

test('an old pull that is played back gets nothing, and the last one the same bytes', async () => {
  // Keeps the request as it was really sent, signature included, so that `replay` repeats it
  // without signing anew.
  const record = async () => {
    const init: RequestInit[] = [];
    const { body } = await phone.request('/sync/changes', { onSend: (sent) => init.push(sent) });
    return { body, replay: () => phone.send('/sync/changes', init[0]!) };
  };
  // The order matters: the second pull takes the first one's place as the latest of this phone,
  // and only the latest is answered again.
  const [older, latest] = [await record(), await record()];
  expect((await latest.replay()).body.equals(latest.body)).toBe(true);
  expect((await older.replay()).status).toBe(401);
});

test('an unpaired phone is told so, by an answer that nobody else can give', async () => {
  await server.delete(`/sync/devices/${phone.deviceId}`);
  // The desktop still has the key of a phone that it has unpaired, and signs the refusal with it.
  // For an unknown id there is no key, so that answer goes out unsigned.
  const refused = await phone.request('/sync/manifest');
  expect(refused).toMatchObject({ status: 401, body: { reason: 'unpaired' }, isSigned: true });
  const unknown = await phone.send('/sync/manifest', {
    headers: { 'X-Sync-Device': 'dev_x', 'X-Sync-Ts': String(Date.now()), 'X-Sync-Sig': 'x' },
  });
  expect(unknown).toMatchObject({ status: 401, body: { reason: 'unknown-device' }, isSigned: false });
});

// Windows has no such files.
test.skipIf(process.platform === 'win32')(
  'a phone that is unpaired while its snapshot is made does not get it',
  async () => {
    const figure = join(server.profileDir, 'lumora-galaxy.glb');
    // Its reader waits until the writer is done.
    execFileSync('mkfifo', [figure]);
    // Not awaited, since the pull hangs on the pipe until the writer closes it.
    const pull = phone.request('/sync/changes');
    // Opening a pipe for writing waits for its reader. After this line the snapshot is being
    // built, so the phone was still paired when its request was let in.
    const writer = await open(figure, 'w');
    await server.delete(`/sync/devices/${phone.deviceId}`);
    await writer.close();
    // A pipe left in the shared profile would hang the next pull.
    await rm(figure);
    expect(await pull).toMatchObject({ status: 401, body: { reason: 'unpaired' } });
  },
);

test('the network reaches no more than a phone needs', async () => {
  for (const path of ['/sync/devices', '/sync/lan', '/sync/send-keys', '/health']) {
    expect((await phone.request(path)).status).toBe(404);
  }
  const large = { method: 'POST', body: Buffer.alloc(5000, 'x') };
  expect((await phone.request('/sync/pair', large)).status).toBe(413);
  expect(await phone.request('/sync/ack', { method: 'POST', body: Buffer.from('{') })).toMatchObject({
    status: 400,
    body: { error: 'Body is not valid JSON' },
  });
});

// Elsewhere a computer has only one such address.
test.runIf(process.platform === 'linux')(
  'no other device manages phones, whatever token it has',
  async () => {
    // On Linux every address that begins with 127 is loopback, so this reaches the server from a
    // second address, with a valid token.
    const request = get(`${server.url}/api/sync/devices`, {
      localAddress: '127.0.0.2',
      headers: { [AUTH_HEADER]: server.token },
    });
    const [response] = await once(request, 'response');
    // Draining the body frees the socket, and `resume` returns the response itself.
    expect(response.resume().statusCode).toBe(403);
  },
);

test('programs on this computer use the token of their device', async () => {
  const ask = (authorization: string) =>
    server.request('/sync/manifest', { headers: { authorization } }).then(({ status }) => status);
  expect(await ask(`Bearer ${phone.token}`)).toBe(200);
  expect(await ask(`bearer ${phone.token}`)).toBe(401);
  expect(await ask('Bearer ')).toBe(401);
});

test('provider keys go to phones only when the user wants it, and the list says when', async () => {
  expect((await phone.pull()).read('provider-keys')).toBeNull();
  expect((await server.post('/sync/send-keys', { enabled: 'true' })).status).toBe(400);
  expect((await server.post('/sync/send-keys', { enabled: true })).body).toEqual({ enabled: true });
  expect((await phone.pull()).read('provider-keys')).toEqual({ keys: { anthropic: 'sk-secret' } });
  expect((await findDevice(phone)).keysDeliveredAt).toBeTruthy();
});

// Each case spoils one part of an otherwise valid push. `manifest.json` is found in the envelope,
// so that case gets as far as the hash, while `gone` already fails for want of a payload.
test.each([
  [400, 'Unsupported protocolVersion 2', { protocolVersion: 2 }],
  [400, 'Not an up-changeset', { direction: 'down' }],
  [409, 'Changeset profile does not match the active profile', { profileId: 'other' }],
  [400, 'Changeset deviceId does not match the authenticated device', { deviceId: 'dev_other' }],
  [400, 'Bad cursor', { cursor: -1 }],
  [409, 'Changeset epoch is stale — device must re-bootstrap', { epoch: 0 }],
  [
    400,
    'Domain "todos" failed its integrity hash',
    { domains: [{ name: 'todos', file: 'manifest.json', sha256: 'x' }] },
  ],
  [400, 'Manifest domain "todos" missing its payload', { domains: [{ name: 'todos', file: 'gone' }] }],
])('%i %s', async (status, error, manifest) => {
  expect(await phone.push({ todos: [] }, manifest)).toMatchObject({ status, body: { error } });
});

test('a damaged state costs nothing, and after the loss of both copies phones begin anew', async () => {
  const path = join(server.profileDir, 'sync', 'state.json');
  await phone.push({ todos: [] }, { cursor: 5 });
  await phone.request('/sync/ack', { method: 'POST', body: Buffer.from('{"cursor":1}') });
  await writeFile(path, '{"version":');
  // The main copy is cut off in the middle, so the cursor of 5 comes from the backup copy beside
  // it.
  expect((await phone.request('/sync/manifest')).body).toMatchObject({ appliedDeviceSeq: 5 });

  await writeFile(`${path}.bak`, 'null');
  expect(await phone.request('/sync/manifest')).toMatchObject({
    status: 500,
    body: { error: 'Internal sync error.' },
  });
  // The phone is still listed, but its counter is back at 0.
  expect(await findDevice(phone)).toMatchObject({ appliedDeviceSeq: 0 });

  const isDamaged = async () => (await server.get('/sync/devices')).body.isStateDamaged;
  expect(await isDamaged()).toBe(true);
  await server.post('/sync/begin-anew');
  expect(await isDamaged()).toBeUndefined();
  // Beginning anew changes the epoch, so a phone has to pull first and then push with the epoch
  // that it finds there.
  expect(await phone.push({ todos: [] }, { epoch: 1 })).toMatchObject({ body: { reBootstrap: true } });
  const { epoch } = (await phone.pull()).manifest;
  expect((await phone.push({ todos: [] }, { epoch })).body).toMatchObject({ applied: true });
  // Where nothing is damaged, phones go on.
  await server.post('/sync/begin-anew');
  expect((await phone.pull()).manifest.epoch).toBe(epoch);
  await writeFile(path, '{}');
});

test('after a backup was restored, phones start anew', async () => {
  const { epoch } = (await phone.pull()).manifest;
  // Renews the epoch through a second handle on the same profile, and the running server has to
  // notice it.
  await openSyncState(server.profileDir).renewEpoch();
  expect(await phone.push({ todos: [] }, { epoch })).toMatchObject({
    status: 409,
    body: { reBootstrap: true },
  });
  expect((await phone.pull()).manifest.epoch).toBeGreaterThan(epoch + 1);
});
