/*
 * Plays the phone's side of sync against a running test server. Pairing yields a device id and,
 * with the key from the code, a closure that the other calls share: a push packs and seals
 * records, a pull opens and unzips what comes back, and both go through one signed request whose
 * answer is checked in turn. Pushes also share a counter, so their order shows in the cursor. The
 * listener must be on before a phone can pair.
 */
import { createHash } from 'node:crypto';
import type { PairingQrPayload } from '#shared/application/mobile-sync.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import { startTestServer } from '../../server/test-server.js';
import type { SettingsValues } from '../../settings/settings.js';
import { findTestPort } from '../../testing/find-test-port.js';
import { packArchive, safeUnzip } from '../../utils/sync/phone/sync-archive.js';
import {
  openEnvelope,
  pairingProof,
  type SyncManifest,
  sealEnvelope,
  signSyncAnswer,
  signSyncRequest,
} from '../../utils/sync/phone/sync-envelope.js';

export type TestPhone = Awaited<ReturnType<typeof pairPhone>>;

// biome-ignore lint/suspicious/noExplicitAny: each test knows what it asked for and says what it expects
type Answer = { status: number; body: any; isSigned: boolean };

type Request = {
  method?: string;
  body?: Buffer;
  timestamp?: number;
  /** Where another path was signed than the one that is asked for. */
  signedPath?: string;
  /** For who wants to play it back. */
  onSend?: (request: RequestInit) => void;
};

/** The whole server, with a port of its own for phones. */
export async function startSyncServer(settings: Partial<SettingsValues> = {}) {
  // A port given in the settings wins over the one found here.
  const mobileSyncPort = await findTestPort();
  return startTestServer({ settings: { mobileSyncPort, ...settings } });
}

/** The same with its listener on. */
export async function startPhoneSync(settings: Partial<SettingsValues> = {}) {
  const server = await startSyncServer(settings);
  await server.post('/sync/lan', { enabled: true });
  // Each call asks the server for a new offer, so several phones can be paired in one test.
  const beginPairing = async (): Promise<PairingQrPayload> =>
    (await server.post('/sync/pair/begin')).body.qrPayload;
  return { server, beginPairing, pairNewPhone: async () => pairPhone(await beginPairing()) };
}

/** What a phone does with a pairing code, over the real network. */
export async function pairPhone(
  {
    port,
    code,
    syncKey: keyText,
    profileId,
  }: Pick<PairingQrPayload, 'port' | 'code' | 'syncKey' | 'profileId'>,
  deviceName = 'Pocket',
) {
  const syncKey = Buffer.from(keyText, 'base64');
  // The key itself isn't sent when pairing; this proof, made from the code and the key, goes in
  // its place.
  const proof = pairingProof(code, syncKey);
  const url = `http://127.0.0.1:${port}`;
  const pairing = await fetch(`${url}/api/sync/pair`, {
    method: 'POST',
    body: JSON.stringify({ code, proof, deviceName }),
  });
  const { deviceId, token }: { deviceId: string; token: string } = await pairing.json();
  // Number of the last push, so the first one goes out as 1.
  let cursor = 0;

  async function request(path: string, { method = 'GET', body, ...options }: Request = {}): Promise<Answer> {
    // Made into text once, so that the signed time and the one in the header are the same
    // characters.
    const timestamp = String(options.timestamp ?? Date.now());
    // A request without a body is signed over zero bytes.
    const bodyBuf = body ?? Buffer.alloc(0);
    const signature = signSyncRequest({
      method,
      url: `/api${options.signedPath ?? path}`,
      bodyBuf,
      timestamp,
      syncKey,
    });
    // The body stays undefined where there is none, because fetch refuses a GET that has one.
    const init = {
      method,
      body: body && new Uint8Array(body),
      headers: { 'X-Sync-Device': deviceId, 'X-Sync-Ts': timestamp, 'X-Sync-Sig': signature },
    };
    // Whoever keeps this object can pass it to send later, which repeats the request with its old
    // time and signature.
    options.onSend?.(init);
    return send(path, init);
  }

  async function send(path: string, init: RequestInit): Promise<Answer> {
    const response = await fetch(`${url}/api${path}`, init);
    const bytes = Buffer.from(await response.arrayBuffer());
    const { status, headers } = response;
    // Taken from the headers that were sent, so a replayed request is checked against its own
    // signature.
    const requestSignature = new Headers(init.headers).get('X-Sync-Sig')!;
    const expected = signSyncAnswer({ requestSignature, status, body: bytes }, syncKey);
    const isSigned = headers.get('X-Sync-Answer') === expected;
    // Other statuses are handed back with isSigned as it is, so a test can look at an unsigned
    // refusal.
    if (status === 200 && !isSigned) throw new Error('Somebody else has answered');
    // Anything but JSON, such as the sealed archive of a pull, stays a buffer.
    const isJson = headers.get('content-type')?.includes('json');
    return { status, isSigned, body: isJson ? JSON.parse(bytes.toString()) : bytes };
  }

  async function pull(query = '') {
    const { body } = await request(`/sync/changes${query}`);
    const files = await safeUnzip(openEnvelope(body, syncKey));
    // A file that isn't in the archive reads as null.
    const read = (name: string) => JSON.parse(files.get(name)?.toString() ?? 'null');
    const manifest: SyncManifest = read('manifest.json');
    return { manifest, read: (domain: string) => read(`domains/${domain}.json`) };
  }

  /** Sends records by their domains, under the next number unless the manifest says otherwise. */
  async function push(domains: Record<string, object>, manifest: JsonRecord = {}): Promise<Answer> {
    // With a cursor of 7 in the manifest this push is sent as 7, and the next one without a cursor
    // as 8.
    cursor = Number(manifest.cursor ?? cursor + 1);
    return request('/sync/changes', { method: 'POST', body: await pack(domains, { cursor, ...manifest }) });
  }

  async function pack(domains: Record<string, object>, manifest: JsonRecord): Promise<Buffer> {
    const files = Object.entries(domains).map(([name, content]): [string, Buffer] => [
      `domains/${name}.json`,
      Buffer.from(JSON.stringify(content)),
    ]);
    const listed = files.map(([file, content]) => ({
      name: file.slice('domains/'.length, -'.json'.length),
      file,
      sha256: createHash('sha256').update(content).digest('hex'),
    }));
    // The manifest is spread last, so a test can replace any field, even the list of domains or
    // the device id.
    const about = { protocolVersion: 1, direction: 'up', profileId, deviceId, domains: listed, ...manifest };
    const archive = await packArchive([...files, ['manifest.json', Buffer.from(JSON.stringify(about))]]);
    return sealEnvelope(archive, syncKey);
  }

  return { deviceId, token, syncKey, request, send, pull, push };
}
