import { timingSafeEqual } from 'node:crypto';
import type { Clock } from '#base/clock/clock.js';
import type { DebugLog } from '#base/debug-log.js';
import { isRecord, listOf } from '#shared/values/unknown-values.js';
import type { Settings } from '../../../settings/settings.js';
import type { SyncDevice } from '../../../settings/settings-values.js';
import type { LocalEncryption } from '../../system/encryption/local-encryption.js';
import { type SignedParts, sha256, signSyncRequest } from './sync-envelope.js';
import { SyncError } from './sync-error.js';

const SIGNED_REQUEST_WINDOW_MS = 5 * 60 * 1000;

export type SyncAuth = { device: SyncDevice; syncKey: Buffer };

/** Why a request is refused. Only "unpaired" tells the phone to forget its keys. */
type AuthRefusal = {
  reason: 'signature' | 'clock' | 'unknown-device' | 'key-unavailable' | 'other-profile' | 'unpaired';
  /** Of a request that was signed correctly: the refusal is signed, too. */
  syncKey?: Buffer;
};

export type SignedRequest = Omit<SignedParts, 'syncKey'> & { deviceId: string; signature: string };

type Options = {
  settingsManager: Pick<Settings, 'readSettings' | 'changeSettings'>;
  encryption: Pick<LocalEncryption, 'encryptLocal' | 'decryptLocal'>;
  activeProfileId: string;
  debugLog: DebugLog;
  clock: Clock;
};

export type DeviceRegistry = ReturnType<typeof createDeviceRegistry>;

/**
 * The phones that were ever paired, in the settings: they hold secrets, which no backup of a profile may carry. Reading
 * fails while the settings cannot be read; to a phone, an empty list would mean that it was unpaired.
 */
export function createDeviceRegistry(options: Options) {
  const { settingsManager, encryption, activeProfileId, debugLog, clock } = options;

  function list(): SyncDevice[] {
    try {
      return readDevices(settingsManager.readSettings().syncDevices);
    } catch {
      throw new SyncError(503, 'Sync settings temporarily unavailable');
    }
  }

  async function change(edit: (devices: SyncDevice[]) => SyncDevice[]): Promise<void> {
    await settingsManager.changeSettings(({ syncDevices }) => ({
      syncDevices: edit(readDevices(syncDevices)),
    }));
  }

  function changeDevice(deviceId: string, fields: Partial<SyncDevice>): Promise<void> {
    return change((devices) =>
      devices.map((device) => (device.deviceId === deviceId ? { ...device, ...fields } : device)),
    );
  }

  async function add(device: Omit<SyncDevice, 'wrappedKey'>, syncKey: Buffer): Promise<void> {
    const wrappedKey = encryption.encryptLocal(syncKey.toString('base64'));
    await change((devices) => [...devices, { ...device, wrappedKey }]);
  }

  function authenticate(token: string): SyncAuth | null {
    const tokenHash = sha256(token);
    const device = token && list().find((each) => !each.revoked && each.tokenHash === tokenHash);
    const syncKey = device && isOfProfile(device) && unwrapKey(device);
    return syncKey ? { device, syncKey } : null;
  }

  function authenticateSigned(request: SignedRequest): SyncAuth | AuthRefusal {
    const { deviceId, signature, timestamp } = request;
    if (!deviceId || !signature || !timestamp) return { reason: 'signature' };
    if (!(Math.abs(clock.now() - Number(timestamp)) <= SIGNED_REQUEST_WINDOW_MS)) return { reason: 'clock' };
    const device = list().find((each) => each.deviceId === deviceId);
    if (!device) return { reason: 'unknown-device' };
    const syncKey = unwrapKey(device);
    if (!syncKey) return { reason: 'key-unavailable' };
    if (!isSame(signature, signSyncRequest({ ...request, syncKey }))) return { reason: 'signature' };
    if (device.revoked) return { reason: 'unpaired', syncKey };
    if (!isOfProfile(device)) return { reason: 'other-profile', syncKey };
    return { device, syncKey };
  }

  /** An older record names no profile and belongs to all. */
  function isOfProfile({ profileId }: SyncDevice): boolean {
    const isHere = !profileId || profileId === activeProfileId;
    if (!isHere) debugLog('[sync] a device of another profile was refused');
    return isHere;
  }

  function unwrapKey({ wrappedKey }: SyncDevice): Buffer | null {
    const key = Buffer.from(encryption.decryptLocal(wrappedKey), 'base64');
    return key.length === 32 ? key : null;
  }

  return {
    list,
    add,
    authenticate,
    authenticateSigned,
    revoke: (deviceId: string) => changeDevice(deviceId, { revoked: true }),
    touch: (deviceId: string, fields: Partial<SyncDevice> = {}) =>
      changeDevice(deviceId, { lastSyncAt: new Date(clock.now()).toISOString(), ...fields }),
  };
}

/** In a time that says nothing of where the two differ. */
export function isSame(given: string, expected: string): boolean {
  const [first, second] = [Buffer.from(given), Buffer.from(expected)];
  return first.length === second.length && timingSafeEqual(first, second);
}

function readDevices(value: unknown): SyncDevice[] {
  // Only `add` puts records in.
  return listOf(value).filter(isRecord) as SyncDevice[];
}
