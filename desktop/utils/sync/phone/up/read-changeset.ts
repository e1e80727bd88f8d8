import { isRecord, type JsonRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import { safeUnzip } from '../sync-archive.js';
import { PROTOCOL_VERSION, sha256 } from '../sync-envelope.js';
import { SyncError } from '../sync-error.js';

/** What phones send, in the order in which it is applied, with the member that holds the records. */
const RECORD_MEMBERS = {
  conversations: 'entries',
  journal: 'entries',
  notebook: 'entries',
  'keystone-verbs': 'ops',
  todos: 'ops',
  ideas: 'ops',
  bookclub: 'entries',
  media: 'entries',
  'mobile-backup': 'entries',
} as const;

export type UpDomain = keyof typeof RECORD_MEMBERS;

// An object lists its own names in the order in which they are written.
export const UP_DOMAINS = Object.keys(RECORD_MEMBERS) as UpDomain[];

/** A few kilobytes can unpack to millions, which would keep the desktop busy for hours. */
const MAX_RECORDS = 20_000;

export type Changeset = {
  manifest: JsonRecord;
  cursor: number;
  domains: [name: UpDomain, records: JsonRecord[]][];
  /** The same for the same records under the same number, however often they are packed and sealed. */
  fingerprint: string;
};

/** Checks everything before anything is applied: a damaged part must not leave the parts before it applied. */
export async function readChangeset(archive: Buffer): Promise<Changeset> {
  const files = await safeUnzip(archive);
  const manifestText = files.get('manifest.json');
  if (!manifestText) throw new SyncError(400, 'Changeset has no manifest');
  const manifest = recordOf(JSON.parse(manifestText.toString()));
  const { protocolVersion, direction } = manifest;
  if (protocolVersion !== PROTOCOL_VERSION) {
    throw new SyncError(400, `Unsupported protocolVersion ${protocolVersion}`);
  }
  if (direction !== 'up') throw new SyncError(400, 'Not an up-changeset');

  const listed = listOf(manifest.domains).filter(isRecord);
  const domains: Changeset['domains'] = [];
  const prints = [`cursor ${manifest.cursor}`];
  for (const name of UP_DOMAINS) {
    const entry = listed.find((domain) => domain.name === name);
    if (!entry) continue;
    const content = files.get(textOf(entry.file));
    if (!content) throw new SyncError(400, `Manifest domain "${name}" missing its payload`);
    const hash = sha256(content);
    if (entry.sha256 && entry.sha256 !== hash) {
      throw new SyncError(400, `Domain "${name}" failed its integrity hash`);
    }
    prints.push(`${name} ${hash}`);
    domains.push([name, readRecords(name, JSON.parse(content.toString()))]);
  }
  return { manifest, cursor: Number(manifest.cursor), domains, fingerprint: sha256(prints.join('\n')) };
}

function readRecords(name: UpDomain, value: unknown): JsonRecord[] {
  const records = listOf(recordOf(value)[RECORD_MEMBERS[name]] ?? value);
  if (records.length > MAX_RECORDS) throw new SyncError(400, `Domain "${name}" has too many records`);
  return records.filter(isRecord);
}
