import { createCipheriv, createDecipheriv, createHash, createHmac, randomBytes } from 'node:crypto';

/**
 * The format in which desktop and phone exchange their changes. Old phones stay in use for years, so nothing here may
 * change without a new protocol version.
 */
export const PROTOCOL_VERSION = 1;

const MAGIC = 'KBCS1';
const ALG_AES_256_GCM = 0x01;
const IV_BYTES = 12;
const TAG_BYTES = 16;
const IV_START = MAGIC.length + 1;
const TAG_START = IV_START + IV_BYTES;
const HEADER_BYTES = TAG_START + TAG_BYTES;
const KEY_BYTES = 32;

export type SyncManifest = {
  protocolVersion: number;
  envelopeId: string;
  profileId: string;
  deviceId: string;
  direction: 'down' | 'up';
  kind: 'snapshot';
  epoch: number;
  /** The last snapshot that the phone has confirmed. */
  baseCursor: number;
  cursor: number;
  createdAt: string;
  appVersion: string;
  domains: { name: string; file: string; count: number; sha256: string }[];
};

export function sealEnvelope(plain: Uint8Array, key: Buffer): Buffer {
  const iv = randomBytes(IV_BYTES);
  const cipher = createCipheriv('aes-256-gcm', key, iv);
  const ciphertext = [cipher.update(plain), cipher.final()];
  return Buffer.concat([
    Buffer.from(MAGIC),
    Buffer.from([ALG_AES_256_GCM]),
    iv,
    cipher.getAuthTag(),
    ...ciphertext,
  ]);
}

/** Throws for anything that was not sealed with this very key, or was changed on its way. */
export function openEnvelope(envelope: Buffer, key: Buffer): Buffer {
  if (envelope.length < HEADER_BYTES) throw new Error('Not an KBCS envelope (too short)');
  if (envelope.toString('utf8', 0, MAGIC.length) !== MAGIC) {
    throw new Error('Not an KBCS envelope (bad magic)');
  }
  const algorithm = envelope[MAGIC.length]!;
  if (algorithm !== ALG_AES_256_GCM) throw new Error(`Unsupported envelope alg 0x${algorithm.toString(16)}`);
  if (key.length !== KEY_BYTES) throw new Error('Envelope key must be 32 bytes');
  const decipher = createDecipheriv('aes-256-gcm', key, envelope.subarray(IV_START, TAG_START));
  decipher.setAuthTag(envelope.subarray(TAG_START, HEADER_BYTES));
  return Buffer.concat([decipher.update(envelope.subarray(HEADER_BYTES)), decipher.final()]);
}

/** Shows that the phone has read the key off the screen, without sending it. */
export function pairingProof(code: string, syncKey: Buffer): string {
  return sign([code], syncKey);
}

export type SignedParts = {
  method: string;
  /** As in the request line, with "/api" and the query. */
  url: string;
  bodyBuf: Uint8Array;
  /** The header's text. */
  timestamp: string;
  syncKey: Buffer;
};

export function signSyncRequest({ method, url, bodyBuf, timestamp, syncKey }: SignedParts): string {
  return sign([method.toUpperCase(), url, sha256(bodyBuf), timestamp], syncKey);
}

/** Else somebody between the two could tell the phone that its notes have arrived, and it would drop them. */
export function signSyncAnswer(
  answer: { requestSignature: string; status: number; body: Uint8Array },
  syncKey: Buffer,
): string {
  return sign([answer.requestSignature, String(answer.status), sha256(answer.body)], syncKey);
}

export function sha256(bytes: string | Uint8Array): string {
  return createHash('sha256').update(bytes).digest('hex');
}

function sign(lines: string[], syncKey: Buffer): string {
  return createHmac('sha256', syncKey).update(lines.join('\n')).digest('base64');
}
