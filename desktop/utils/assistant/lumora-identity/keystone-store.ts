import { join } from 'node:path';
import { createJsonFile } from '#base/files/json-file.js';
import type { LumoraKeystone, LumoraKeystoneList, LumoraKeystones } from '#shared/lumora/lumora-identity.js';
import { randomLetters } from '#shared/values/random-id.js';
import { isRecord, listOf, textOf } from '#shared/values/unknown-values.js';

const TEXT_FIELDS: ReadonlySet<string> = new Set([
  'category',
  'status',
  'source',
  'proposedAt',
  'approvedAt',
  'lastReviewedAt',
  'claim',
  'proposalType',
  'targetId',
  'newContent',
  'newCategory',
  'reason',
]);
const NUMBER_FIELDS: ReadonlySet<string> = new Set(['confidence', 'reaffirmedCount', 'corroborationScore']);
const LIST_FIELDS: ReadonlySet<string> = new Set([
  'revisions',
  'reaffirmReasons',
  'mergedFrom',
  'supersedes',
  'targetIds',
  'readFrom',
  'madeFrom',
]);

/** As stored, for models that decide on them in Lumora's name. What waits for the user's word they do not see. */
export async function readStoredKeystones(profileRoot: string): Promise<LumoraKeystones> {
  const { pending, ...others } = await openKeystoneFile(profileRoot).read();
  return { ...others, pending: pending.filter(({ readFrom }) => !readFrom?.length) };
}

/** For those who show it: what older records lack is filled in. */
export async function readLumoraKeystones(profileRoot: string): Promise<LumoraKeystoneList> {
  const { approved, pending, denied } = await openKeystoneFile(profileRoot).read();
  return {
    approved: approved.map(hydrateKeystoneDefaults),
    pending: pending.map((proposal) => ({ ...proposal, proposalType: proposal.proposalType || 'new' })),
    denied,
  };
}

/**
 * The one way to change Lumora's keystones: reads them, lets `change` work on them and writes them, with no other change
 * in between. Answers what `change` answers; when that throws, or the file is damaged, nothing is written.
 *
 * Whoever has asked a model meanwhile applies its answer here, by id: the lists that the model saw may be old by now.
 */
export async function updateLumoraKeystones<Result>(
  profileRoot: string,
  change: (keystones: LumoraKeystones) => Result | Promise<Result>,
): Promise<Result> {
  return openKeystoneFile(profileRoot).edit(change);
}

type NewKeystone = Pick<LumoraKeystone, 'content' | 'category' | 'source' | 'sourceNotes' | 'madeFrom'>;

/** Adds one that counts at once: nobody but Lumora decides on who she is. */
export async function addLumoraKeystone(
  profileRoot: string,
  { content, category, ...origin }: NewKeystone,
): Promise<LumoraKeystone> {
  const now = new Date().toISOString();
  const keystone: LumoraKeystone = {
    id: generateId(),
    content: content.trim(),
    category: category?.trim().toLowerCase() || 'self-awareness',
    ...origin,
    proposedAt: now,
    approvedAt: now,
    confidence: 0.8,
    status: 'active',
    reaffirmedCount: 0,
    lastReviewedAt: null,
  };
  await updateLumoraKeystones(profileRoot, ({ approved }) => approved.push(keystone));
  return keystone;
}

export function isActive({ status }: LumoraKeystone): boolean {
  return !status || status === 'active';
}

export function hydrateKeystoneDefaults(keystone: LumoraKeystone): LumoraKeystoneList['approved'][number] {
  return {
    ...keystone,
    status: keystone.status || 'active',
    reaffirmedCount: keystone.reaffirmedCount ?? 0,
    lastReviewedAt: keystone.lastReviewedAt ?? null,
    supersededBy: keystone.supersededBy ?? null,
    supersedes: keystone.supersedes ?? null,
    mergedInto: keystone.mergedInto ?? null,
    mergedFrom: keystone.mergedFrom ?? null,
    revisions: keystone.revisions ?? [],
  };
}

/** The id of a new keystone of Lumora's. */
export function generateId(): string {
  return `hk_${Date.now().toString(36)}${randomLetters(6)}`;
}

export function openKeystoneFile(profileRoot: string) {
  return createJsonFile<LumoraKeystones>({
    path: join(profileRoot, 'memories', 'Lumora', 'keystones.json'),
    parse: parseKeystones,
    empty: () => ({ approved: [], pending: [], denied: [] }),
    staysWhenLost: true,
  });
}

function parseKeystones(value: unknown): LumoraKeystones {
  if (!isRecord(value)) throw new Error('Not a store of keystones');
  return {
    approved: parseKeystoneList(value.approved),
    pending: parseKeystoneList(value.pending),
    denied: parseKeystoneList(value.denied),
  };
}

/** A record may have come from an imported bundle: a field of another type than expected counts as missing. */
export function parseKeystoneList(list: unknown): LumoraKeystone[] {
  return listOf(list)
    .filter(isRecord)
    .map((record) => ({
      ...Object.fromEntries(Object.entries(record).filter(([name, value]) => isUsable(name, value))),
      id: textOf(record.id),
      content: textOf(record.content),
    }));
}

function isUsable(name: string, value: unknown): boolean {
  if (value === null) return true;
  if (TEXT_FIELDS.has(name)) return typeof value === 'string';
  if (NUMBER_FIELDS.has(name)) return typeof value === 'number';
  return !LIST_FIELDS.has(name) || Array.isArray(value);
}
