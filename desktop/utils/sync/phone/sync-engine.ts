/*
 * Builds the object through which the desktop pairs phones, sends them snapshots and takes in
 * their changesets. It ties the device registry, the pairing, the state file and the appliers to
 * one profile root, and decides what may run at the same time. Completing a pairing, pulling,
 * pushing, acknowledging and the two resets go through one queue, while listing, revoking,
 * authenticating and reading the manifest do not wait for it. A pull or push also checks, once its
 * turn has come, that its phone is still paired.
 */
import { type Clock, systemClock } from '#base/clock/clock.js';
import { createWorkQueue } from '#base/files/work-queue.js';
import type { ListedDevice } from '#shared/application/mobile-sync.js';
import type { BuildContextBundle } from '../../../memory/bundle/build-bundle.js';
import type { RouteContext } from '../../../server/route-context.js';
import type { SyncDevice } from '../../../settings/settings-values.js';
import type { PhoneTimelineEvent } from '../../knowledge/timeline/timeline-events.js';
import { requireProfileRoot } from '../../system/profiles/profile-root.js';
import { openAppliedRecords } from './applied-records.js';
import { createDeviceRegistry, type DeviceRegistry, type SignedRequest } from './device-registry.js';
import { buildDownEnvelope } from './down/build-down-envelope.js';
import { DOWN_DOMAINS, type PullOptions } from './down/collect-down-domains.js';
import { createPairing, type PairingRequest } from './pairing.js';
import { PROTOCOL_VERSION } from './sync-envelope.js';
import { SyncError } from './sync-error.js';
import { deviceState, openSyncState, type SyncState } from './sync-state.js';
import { createBookClubApplier } from './up/apply-bookclub.js';
import { createConversationApplier } from './up/apply-conversations.js';
import { createKeystoneApplier } from './up/apply-keystone-verbs.js';
import { createListAppliers } from './up/apply-list-items.js';
import { createMediaApplier } from './up/apply-media.js';
import { createBackupApplier } from './up/apply-mobile-backup.js';
import { createPageAppliers } from './up/apply-pages.js';
import { createChangesetApplier } from './up/apply-up-changeset.js';
import { UP_DOMAINS } from './up/read-changeset.js';

export type SyncEngine = ReturnType<typeof createSyncEngine>;

/**
 * Many of these are not named again below: the context is spread whole into the registry, the
 * sources and the appliers, which take what they need. A member that looks unused here may be used
 * there.
 */
type SyncContext = Pick<
  RouteContext,
  | 'debugLog'
  | 'settingsManager'
  | 'resolvedPaths'
  | 'activeProfileId'
  | 'encryptLocal'
  | 'decryptLocal'
  | 'keystoneIndexUtils'
  | 'getKeystoneBaseDir'
  | 'notebookManager'
  | 'notificationStore'
  | 'memoryManager'
  | 'todoStore'
  | 'ideaStore'
>;

type SyncExtras = {
  appVersion: string;
  buildContextBundle: BuildContextBundle;
  getTimeline: () => Promise<PhoneTimelineEvent[]>;
  clock?: Clock;
};

/** The desktop's half of the phone sync. The profile here is the truth; phones carry a copy and hand in what is new. */
export function createSyncEngine(
  context: SyncContext,
  { appVersion, clock = systemClock, ...extras }: SyncExtras,
) {
  const { debugLog, activeProfileId, resolvedPaths, encryptLocal, decryptLocal, memoryManager } = context;
  const profileRoot = requireProfileRoot(resolvedPaths);
  const stateFile = openSyncState(profileRoot);
  const registry = createDeviceRegistry({
    ...context,
    encryption: { encryptLocal, decryptLocal },
    clock,
  });
  const pairing = createPairing({ registry, stateFile, activeProfileId, clock });
  const sources = { ...context, ...extras, profileRoot };
  // Both directions get the same reader of applied records: the applier of changesets here, and
  // the building of snapshots further down.
  const readApplied = openAppliedRecords(profileRoot);
  const applyChangeset = createChangesetApplier({
    activeProfileId,
    stateFile,
    readApplied,
    touchDevice: registry.touch,
    appliers: createAppliers(),
  });

  // The state is read, changed and written whole, so whatever changes it runs alone.
  const operations = createWorkQueue();
  // One key for all operations puts them in one line, whichever phone they are for. Two pushes
  // side by side would each read the state, and the later write would drop what the earlier one
  // had noted.
  const serialize = <T>(operation: () => Promise<T>) => operations.run('', operation);

  /** Requests may wait long enough for their phone to be unpaired meanwhile. */
  function serializeFor<T>(device: SyncDevice, operation: () => Promise<T>): Promise<T> {
    return serialize(async () => {
      requirePaired(device);
      return operation();
    });
  }

  // Asks the registry anew, since the device handed in was looked up before the wait. One that is
  // listed as revoked counts as unpaired, just like one that is missing.
  function requirePaired({ deviceId }: SyncDevice): void {
    const isPaired = registry.list().some((device) => device.deviceId === deviceId && !device.revoked);
    if (!isPaired) throw new SyncError(401, 'This device is no longer paired.', { reason: 'unpaired' });
  }

  // Called above while the engine is still being built, so it may use only what is set by then,
  // such as `profileRoot` and `resolvedPaths`. `operations` comes later and would throw if it were
  // touched here.
  function createAppliers() {
    const options = { ...context, profileRoot, memoryPath: resolvedPaths.memoryPath, memoryManager };
    const { applyJournal, applyNotebook } = createPageAppliers(options);
    const { applyTodoOps, applyIdeaOps } = createListAppliers(options);
    return {
      conversations: createConversationApplier(options),
      journal: applyJournal,
      notebook: applyNotebook,
      'keystone-verbs': createKeystoneApplier(options),
      todos: applyTodoOps,
      ideas: applyIdeaOps,
      bookclub: createBookClubApplier(options),
      media: createMediaApplier(options),
      'mobile-backup': createBackupApplier(options),
    };
  }

  /** With those that were unpaired. A damaged state must not keep the user from unpairing a lost phone. */
  async function listDevices(): Promise<ListedDevice[]> {
    const devices = registry.list();
    // Without a readable state each phone is listed with 0 for both numbers. `deviceState` also
    // adds an empty record for a phone that the state does not know, but this state is never
    // written back, so listing changes nothing on disk.
    const state: Pick<SyncState, 'devices'> = await stateFile.readState().catch(() => ({ devices: {} }));
    return devices.map((device) => {
      const { ackedSeq, appliedDeviceSeq } = deviceState(state, device.deviceId);
      const { deviceId, name, pairedAt, lastSyncAt } = device;
      return {
        deviceId,
        name,
        profileId: device.profileId ?? null,
        pairedAt,
        lastSyncAt,
        keysDeliveredAt: device.keysDeliveredAt ?? null,
        revoked: Boolean(device.revoked),
        ackedSeq,
        appliedDeviceSeq,
      };
    });
  }

  function authenticateSigned(request: SignedRequest): ReturnType<DeviceRegistry['authenticateSigned']> {
    const auth = registry.authenticateSigned(request);
    // Who signs has got its answer, so the same pairing request now comes from another phone of that name.
    if ('device' in auth) pairing.endPairing(auth.device.deviceId);
    return auth;
  }

  // Does not wait in the queue, so a phone can be unpaired while a long pull is running, and the
  // second check of that pull then refuses it. The registry goes first: if it throws, the pairing
  // is not ended and no success is reported.
  async function revokeDevice(deviceId: string): Promise<{ revoked: true; deviceId: string }> {
    await registry.revoke(deviceId);
    pairing.endPairing(deviceId);
    debugLog('[sync] device revoked');
    return { revoked: true, deviceId };
  }

  // Moves the confirmed number forward, never back. With 5 confirmed and 7 as the last snapshot, a
  // cursor of 9 gives 7, while 3 or a text that is no number leaves 5. It reads and writes the
  // whole state, so it must be called through the queue.
  async function acknowledge(deviceId: string, cursor: unknown): Promise<{ ackedSeq: number }> {
    const state = await stateFile.readState();
    const device = deviceState(state, deviceId);
    // Nobody can have got a snapshot that was never built.
    const confirmed = Math.min(Number(cursor) || 0, state.desktopSeq);
    device.ackedSeq = Math.max(device.ackedSeq, confirmed);
    await stateFile.writeState(state);
    return { ackedSeq: device.ackedSeq };
  }

  // Only reads: the record that `deviceState` makes for a new phone is not saved here, so this
  // needs no place in the queue.
  async function manifestInfo({ deviceId }: SyncDevice) {
    const state = await stateFile.readState();
    const { ackedSeq, appliedDeviceSeq } = deviceState(state, deviceId);
    return {
      protocolVersion: { min: PROTOCOL_VERSION, max: PROTOCOL_VERSION },
      profileId: activeProfileId,
      appVersion,
      epoch: state.epoch,
      desktopSeq: state.desktopSeq,
      ackedSeq,
      appliedDeviceSeq,
      domainsDown: DOWN_DOMAINS,
      domainsUp: UP_DOMAINS,
    };
  }

  return {
    beginPairing: pairing.beginPairing,
    completePairing: (request: PairingRequest) => serialize(() => pairing.completePairing(request)),
    authenticate: registry.authenticate,
    authenticateSigned,
    listDevices,
    revokeDevice,
    manifestInfo,
    buildDownEnvelope: (device: SyncDevice, syncKey: Buffer, wanted: PullOptions = {}) =>
      serializeFor(device, async () => {
        const options = { sources, stateFile, readApplied, registry, appVersion };
        const built = await buildDownEnvelope(options, device, syncKey, wanted);
        // It may hold the user's keys, and takes seconds to make.
        requirePaired(device);
        return built;
      }),
    applyUpChangeset: (device: SyncDevice, syncKey: Buffer, envelope: Buffer) =>
      serializeFor(device, () => applyChangeset(device, syncKey, envelope)),
    ack: (deviceId: string, cursor: unknown) => serialize(() => acknowledge(deviceId, cursor)),
    isStateDamaged: stateFile.isDamaged,
    // Queued, so that no other operation writes the state between the check for damage and the
    // fresh state that replaces it.
    beginAnew: () => serialize(stateFile.beginAnew),
    /** After the profile went back to an older state: every phone sends all it has once more. */
    bumpEpoch: () => serialize(async () => ({ epoch: await stateFile.renewEpoch() })),
  };
}
