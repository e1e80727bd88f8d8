import { createWorkSlices } from '../../../../../src/backend/base/processes/work-slices.js';
import type { SyncDevice } from '../../../../settings/settings-values.js';
import type { DeviceRegistry } from '../device-registry.js';
import { randomId } from '../random-id.js';
import { packArchive } from '../sync-archive.js';
import { PROTOCOL_VERSION, type SyncManifest, sealEnvelope, sha256 } from '../sync-envelope.js';
import { deviceState, type SyncStateFile } from '../sync-state.js';
import { collectDownDomains, type DownSources, type PullOptions } from './collect-down-domains.js';

export type DownEnvelope = { envelope: Buffer; manifest: SyncManifest; cursor: number };

type Options = {
  sources: DownSources;
  stateFile: SyncStateFile;
  registry: Pick<DeviceRegistry, 'touch'>;
  appVersion: string;
};

/** Gathers, packs and seals all that a phone gets, under a number of its own. */
export async function buildDownEnvelope(
  { sources, stateFile, registry, appVersion }: Options,
  { deviceId }: SyncDevice,
  syncKey: Buffer,
  wanted: PullOptions,
): Promise<DownEnvelope> {
  const domains = await collectDownDomains(sources, deviceId, wanted);
  const state = await stateFile.readState();
  const cursor = state.desktopSeq + 1;
  const now = new Date().toISOString();

  const entries: [string, Buffer][] = [];
  const listed: SyncManifest['domains'] = [];
  const slices = createWorkSlices();
  for (const [name, { data, count }] of domains) {
    if (slices.isOver()) await slices.next();
    const file = `domains/${name}.json`;
    const content = Buffer.from(JSON.stringify(data));
    entries.push([file, content]);
    listed.push({ name, file, count, sha256: sha256(content) });
  }
  const manifest: SyncManifest = {
    protocolVersion: PROTOCOL_VERSION,
    envelopeId: `env_${randomId(10)}`,
    profileId: sources.activeProfileId,
    deviceId,
    direction: 'down',
    kind: 'snapshot',
    epoch: state.epoch,
    baseCursor: deviceState(state, deviceId).ackedSeq,
    cursor,
    createdAt: now,
    appVersion,
    domains: listed,
  };
  const archive = await packArchive([...entries, ['manifest.json', Buffer.from(JSON.stringify(manifest))]]);

  state.desktopSeq = cursor;
  await stateFile.writeState(state);
  // Before the keys are on their way, so that none is ever out without a note of it.
  registry.touch(deviceId, domains.has('provider-keys') ? { keysDeliveredAt: now } : {});
  return { envelope: sealEnvelope(archive, syncKey), manifest, cursor };
}
