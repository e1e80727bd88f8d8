import { join } from 'node:path';
import { readIfPresent } from '#base/files/json-file.js';
import { parseJson } from '#base/files/parse-json.js';
import { writeFileAtomic } from '#base/files/write-atomic.js';
import { isRecord, listOf, recordOf } from '#shared/values/unknown-values.js';
import { SyncError } from './sync-error.js';

export type SyncState = {
  version: 1;
  /** Rises when the profile goes back to an older state: phones then send everything again. */
  epoch: number;
  /** Of the last snapshot that any phone got. */
  desktopSeq: number;
  devices: Record<string, DeviceState>;
  /** The newest ones, oldest first; `applied-records.ts` knows all. */
  appliedEntryIds: string[];
};

type DeviceState = {
  ackedSeq: number;
  appliedDeviceSeq: number;
  /** Fingerprints of the changesets that were applied without any failure, oldest first. */
  cleanChangesets: string[];
};

const APPLIED_IDS_CAP = 20_000;
const CLEAN_CHANGESETS_CAP = 200;

export type SyncStateFile = ReturnType<typeof openSyncState>;

/** How far each phone is. The state belongs to the profile's data, so it lies and travels with them. */
export function openSyncState(profileRoot: string) {
  const path = join(profileRoot, 'sync', 'state.json');
  const backupPath = `${path}.bak`;

  async function readState(): Promise<SyncState> {
    const state = await findState();
    if (!state) throw new SyncError(500, 'Sync state is corrupt and no valid backup exists');
    return state;
  }

  /** Null when both copies are damaged. */
  async function findState(): Promise<SyncState | null> {
    const text = await readIfPresent(path).catch(() => {
      // The copy is one step behind: with it, what was applied last would be applied again.
      throw new SyncError(503, 'Sync state temporarily unavailable');
    });
    if (text === null) return parseState('{}');
    return parseState(text) ?? parseState((await readIfPresent(backupPath).catch(() => null)) ?? '');
  }

  async function writeState(state: SyncState): Promise<void> {
    const previous = await readIfPresent(path);
    // A good copy is never replaced by a damaged file.
    if (previous !== null && parseState(previous)) await writeFileAtomic(backupPath, previous);
    await writeFileAtomic(path, JSON.stringify(state, null, 2));
  }

  /** No phone has ever seen the new number, however often the same backup is restored. */
  async function renewEpoch(): Promise<number> {
    const state = await readState();
    state.epoch = Math.max(state.epoch + 1, currentEpoch());
    await writeState(state);
    return state.epoch;
  }

  const isDamaged = async () => (await findState()) === null;

  /** Does nothing unless both copies are damaged. Every phone then sends all it has once more. */
  async function beginAnew(): Promise<void> {
    if (await isDamaged()) await writeState({ ...parseState('{}')!, epoch: currentEpoch() });
  }

  return { readState, writeState, renewEpoch, isDamaged, beginAnew };
}

/** Created when it is first asked for. */
export function deviceState({ devices }: Pick<SyncState, 'devices'>, deviceId: string): DeviceState {
  devices[deviceId] ??= { ackedSeq: 0, appliedDeviceSeq: 0, cleanChangesets: [] };
  return devices[deviceId];
}

export function rememberAppliedIds(state: SyncState, ids: string[]): void {
  const known = new Set(state.appliedEntryIds);
  for (const id of ids) known.add(id);
  state.appliedEntryIds = [...known].slice(-APPLIED_IDS_CAP);
}

export function rememberCleanChangeset(device: DeviceState, fingerprint: string): void {
  device.cleanChangesets = [...device.cleanChangesets, fingerprint].slice(-CLEAN_CHANGESETS_CAP);
}

/** Later than any that a phone has seen. */
function currentEpoch(): number {
  return Math.floor(Date.now() / 1000);
}

/** Null for a damaged file. */
function parseState(text: string): SyncState | null {
  let value: unknown;
  try {
    value = parseJson(text);
  } catch {
    return null;
  }
  if (!isRecord(value)) return null;
  const devices = Object.entries(recordOf(value.devices)).map(([id, device]) => [id, readDevice(device)]);
  return {
    version: 1,
    epoch: Number(value.epoch) || 1,
    desktopSeq: Number(value.desktopSeq) || 0,
    devices: Object.fromEntries(devices),
    appliedEntryIds: readTexts(value.appliedEntryIds),
  };
}

function readDevice(value: unknown): DeviceState {
  const { ackedSeq, appliedDeviceSeq, cleanChangesets } = recordOf(value);
  return {
    ackedSeq: Number(ackedSeq) || 0,
    appliedDeviceSeq: Number(appliedDeviceSeq) || 0,
    cleanChangesets: readTexts(cleanChangesets),
  };
}

function readTexts(value: unknown): string[] {
  return listOf(value).filter((item) => typeof item === 'string');
}
