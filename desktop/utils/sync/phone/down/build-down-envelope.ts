import { createWorkSlices } from '#base/processes/work-slices.js';
import type { SyncDevice } from '#desktop/settings/settings-values.js';
import { randomId } from '#shared/values/random-id.js';
import type { AppliedRecords, openAppliedRecords } from '../applied-records.js';
import type { DeviceRegistry } from '../device-registry.js';
import { hashNote } from '../note-versions.js';
import { packArchive } from '../sync-archive.js';
import { PROTOCOL_VERSION, type SyncManifest, sealEnvelope, sha256 } from '../sync-envelope.js';
import { deviceState, type SyncStateFile } from '../sync-state.js';
import { collectDownDomains, type DownSources, type PullOptions } from './collect-down-domains.js';
import type { SentNote } from './phone-notes.js';

export type DownEnvelope = { envelope: Buffer; manifest: SyncManifest; cursor: number };

type Options = {
  sources: DownSources;
  stateFile: SyncStateFile;
  readApplied: ReturnType<typeof openAppliedRecords>;
  registry: Pick<DeviceRegistry, 'touch'>;
  appVersion: string;
};

/** Gathers, packs and seals all that a phone gets, under a number of its own. */
export async function buildDownEnvelope(
  { sources, stateFile, readApplied, registry, appVersion }: Options,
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

  const notes = domains.get('mobile-notes')?.notes ?? [];
  const sending = { deviceId, epoch: state.epoch, snapshot: cursor };
  if (notes.length > 0) await rememberNotes(notes, sending, await readApplied());
  state.desktopSeq = cursor;
  await stateFile.writeState(state);
  // Before the keys are on their way, so that none is ever out without a note of it.
  await registry.touch(deviceId, domains.has('provider-keys') ? { keysDeliveredAt: now } : {});
  return { envelope: sealEnvelope(archive, syncKey), manifest, cursor };
}

/** What the phone will make of its notes, it makes of these texts. */
async function rememberNotes(
  notes: SentNote[],
  sending: { deviceId: string; epoch: number; snapshot: number },
  applied: AppliedRecords,
): Promise<void> {
  for (const { mobileNoteId: id, pageId, isOnlyPage, ...text } of notes) {
    const textHash = await hashNote(text);
    const known = applied.listVersions(id).findLast(({ deviceId }) => deviceId === sending.deviceId);
    // Nobody here knows which of two pages the phone will take for its note, so it keeps the one that it had.
    if (!isOnlyPage && known?.pageId !== pageId) continue;
    // Asked for once more.
    if (known?.snapshot && known.pageId === pageId && known.textHash === textHash) continue;
    await applied.remember([{ domain: 'notebook', id, pageId, textHash, ...sending }]);
  }
}
