/*
 * Opens a phone's sealed changeset, refuses it if it is meant for another profile, device or
 * epoch, and hands its records to one applier per domain. A single `applied` lookup, `conflicts`
 * list and `sender` run through all appliers, while their counters decide whether the device's
 * position may advance. The sync state is read once, changed in memory and written back at the
 * end, whether or not an applier threw.
 */
import type { SyncDevice } from '#desktop/settings/settings-values.js';
import type { openAppliedRecords } from '../applied-records.js';
import { openEnvelope } from '../sync-envelope.js';
import { SyncError } from '../sync-error.js';
import {
  deviceState,
  rememberAppliedIds,
  rememberCleanChangeset,
  type SyncState,
  type SyncStateFile,
} from '../sync-state.js';
import { type Applier, type Counters, readId, type SyncConflict } from './apply-each.js';
import { type Changeset, readChangeset, type UpDomain } from './read-changeset.js';

type ApplyResult = {
  applied: boolean;
  /** This very changeset had been applied before, and its answer got lost. */
  alreadyApplied?: true;
  /** The last changeset of the phone that was applied without any failure. */
  cursor: number;
  /** The phone has to send the changeset again. */
  partial?: boolean;
  results: Partial<Record<UpDomain, Counters>>;
  conflicts: SyncConflict[];
};

/** Those whose ids the state file lists. */
const DOMAINS_WITH_LISTED_IDS: readonly UpDomain[] = [
  'journal',
  'notebook',
  'todos',
  'ideas',
  'mobile-backup',
];

type Options = {
  activeProfileId: string;
  stateFile: SyncStateFile;
  readApplied: ReturnType<typeof openAppliedRecords>;
  appliers: Record<UpDomain, Applier>;
  touchDevice: (deviceId: string) => Promise<void>;
};

/** Brings what was written on the phone into the stores of the desktop. Whatever is sent twice is there once. */
export function createChangesetApplier(options: Options) {
  const { activeProfileId, stateFile, readApplied, appliers, touchDevice } = options;

  return async function applyUpChangeset(
    device: SyncDevice,
    syncKey: Buffer,
    envelope: Buffer,
  ): Promise<ApplyResult> {
    const changeset = await readChangeset(openEnvelope(envelope, syncKey));
    requireAddressee(changeset, device);
    const state = await stateFile.readState();
    requireEpoch(changeset, state);
    const { cursor, fingerprint } = changeset;
    // A manifest without a number gives NaN, which fails `cursor > 0`; it must stop here, because
    // `Math.max` below would otherwise store NaN as the device's position.
    if (!(cursor > 0 && Number.isFinite(cursor))) throw new SyncError(400, 'Bad cursor');

    const own = deviceState(state, device.deviceId);
    // A phone that was restored from its backup counts from an earlier number on, so the number alone proves nothing.
    if (cursor <= own.appliedDeviceSeq && own.cleanChangesets.includes(fingerprint)) {
      return {
        applied: false,
        alreadyApplied: true,
        cursor: own.appliedDeviceSeq,
        results: {},
        conflicts: [],
      };
    }

    const sender = {
      deviceId: device.deviceId,
      epoch: state.epoch,
      cursor,
      ackedSeq: own.ackedSeq,
      nextSnapshot: state.desktopSeq + 1,
    };
    // Built from the ids remembered by earlier runs and shared by all appliers. It is asked again
    // at the end to learn which ids to store.
    const applied = await readApplied(state.appliedEntryIds);
    const conflicts: SyncConflict[] = [];
    const results: ApplyResult['results'] = {};
    let failures = 0;
    try {
      for (const [domain, records] of changeset.domains) {
        const counters = await appliers[domain]({ records, device, applied, conflicts, sender });
        results[domain] = counters;
        // A skipped domain counts all its records as failed: three skipped records make the answer
        // partial, while an empty skipped domain adds nothing.
        failures += 'skipped' in counters ? records.length : counters.failures;
      }
      if (failures === 0) {
        // The position never moves back. With 40 applied, a restored phone's unknown changeset 12
        // is still applied, and the position stays 40.
        own.appliedDeviceSeq = Math.max(own.appliedDeviceSeq, cursor);
        rememberCleanChangeset(own, fingerprint);
      }
    } finally {
      // Runs after a throw too, so that ids already applied by then are stored and a repeated
      // changeset can recognise them.
      rememberAppliedIds(state, listAppliedIds(changeset, applied));
      await stateFile.writeState(state);
      await touchDevice(device.deviceId);
    }
    return { applied: true, cursor: own.appliedDeviceSeq, partial: failures > 0, results, conflicts };
  };

  function requireAddressee({ manifest }: Changeset, device: SyncDevice): void {
    if (manifest.profileId !== activeProfileId) {
      throw new SyncError(409, 'Changeset profile does not match the active profile');
    }
    if (manifest.deviceId !== device.deviceId) {
      throw new SyncError(400, 'Changeset deviceId does not match the authenticated device');
    }
  }
}

function requireEpoch({ manifest: { epoch } }: Changeset, state: SyncState): void {
  // A manifest that names no epoch is accepted; one that names a different epoch makes the phone
  // bootstrap again.
  if (epoch === undefined || epoch === null || epoch === state.epoch) return;
  throw new SyncError(409, 'Changeset epoch is stale — device must re-bootstrap', { reBootstrap: true });
}

function listAppliedIds(
  { domains }: Changeset,
  applied: { has(domain: string, id: string): boolean },
): string[] {
  // Ids that cannot be read, or that `applied` does not hold after the run, are left out, so a
  // failed record is not remembered as done.
  return domains
    .filter(([domain]) => DOMAINS_WITH_LISTED_IDS.includes(domain))
    .flatMap(([domain, records]) =>
      records.map(({ id }) => readId(id)).filter((id) => id && applied.has(domain, id)),
    );
}
