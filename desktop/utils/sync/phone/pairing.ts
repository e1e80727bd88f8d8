import { randomBytes } from 'node:crypto';
import type { Clock } from '#base/clock/clock.js';
import type { PairingStart } from '#shared/application/mobile-sync.js';
import { cutText } from '#shared/texts/cut-text.js';
import { randomId } from '#shared/values/random-id.js';
import { type DeviceRegistry, isSame } from './device-registry.js';
import { PROTOCOL_VERSION, pairingProof, sha256 } from './sync-envelope.js';
import { SyncError } from './sync-error.js';
import { deviceState, type SyncStateFile } from './sync-state.js';

const PAIRING_TTL_MS = 10 * 60 * 1000;
const MAX_NAME_LENGTH = 60;
export const UNNAMED_DEVICE = 'Mobile device';

export type PairingRequest = { code: string; proof: string; deviceName?: string };

type PairedDevice = { deviceId: string; token: string; profileId: string; protocolVersion: number };

type PendingPairing = {
  syncKey: Buffer;
  expiresAtMs: number;
  /** The phone that has used the code, with the name that it gave. */
  paired?: { answer: PairedDevice; deviceName?: string };
};

type Options = {
  registry: DeviceRegistry;
  stateFile: SyncStateFile;
  activeProfileId: string;
  clock: Clock;
};

/** The key reaches the phone only by the screen of this computer, so who has it has stood before it. */
export function createPairing({ registry, stateFile, activeProfileId, clock }: Options) {
  /** By their codes. Never on the disk: a restart voids them. */
  const pending = new Map<string, PendingPairing>();

  function beginPairing(): PairingStart {
    for (const [code, { expiresAtMs }] of pending) if (expiresAtMs < clock.now()) pending.delete(code);
    const code = randomId(8);
    const syncKey = randomBytes(32);
    const expiresAtMs = clock.now() + PAIRING_TTL_MS;
    pending.set(code, { syncKey, expiresAtMs });
    return {
      code,
      syncKey: syncKey.toString('base64'),
      profileId: activeProfileId,
      protocolVersion: PROTOCOL_VERSION,
      expiresAt: new Date(expiresAtMs).toISOString(),
    };
  }

  async function completePairing({ code, proof, deviceName }: PairingRequest): Promise<PairedDevice> {
    const pairing = pending.get(code);
    if (!pairing || pairing.expiresAtMs < clock.now()) {
      throw new SyncError(400, 'Unknown or expired pairing code');
    }
    if (!isSame(proof, pairingProof(code, pairing.syncKey))) {
      pending.delete(code);
      throw new SyncError(400, 'Pairing proof did not verify');
    }
    // Whoever listens on the network may send the phone's own request first, and must not shut it out by that. In other
    // words, it comes from another phone.
    if (pairing.paired && pairing.paired.deviceName !== deviceName) {
      throw new SyncError(400, 'Unknown or expired pairing code');
    }
    pairing.paired ??= { answer: await register(pairing.syncKey, deviceName), deviceName };
    return pairing.paired.answer;
  }

  async function register(syncKey: Buffer, deviceName = ''): Promise<PairedDevice> {
    const deviceId = `dev_${randomId(10)}`;
    const token = randomId(32);
    // First, so that a state that cannot be read leaves no device behind that cannot sync.
    const state = await stateFile.readState();
    deviceState(state, deviceId);
    await stateFile.writeState(state);
    const device = {
      deviceId,
      name: cutText(deviceName.trim(), MAX_NAME_LENGTH) || UNNAMED_DEVICE,
      profileId: activeProfileId,
      tokenHash: sha256(token),
      pairedAt: new Date(clock.now()).toISOString(),
      lastSyncAt: null,
      revoked: false,
    };
    await registry.add(device, syncKey);
    return { deviceId, token, profileId: activeProfileId, protocolVersion: PROTOCOL_VERSION };
  }

  /** From now on nobody gets the answer of this phone again. */
  function endPairing(deviceId: string): void {
    for (const [code, { paired }] of pending) if (paired?.answer.deviceId === deviceId) pending.delete(code);
  }

  return { beginPairing, completePairing, endPairing };
}
