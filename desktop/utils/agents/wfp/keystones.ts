import { localDay } from '#shared/values/local-day.js';
import { isRecord, type JsonRecord, listOf, ownValue, textOf } from '#shared/values/unknown-values.js';
import {
  clip,
  dayOf,
  dropEmpty,
  extensionsOf,
  firstNumber,
  isNonEmptyString,
  lowerCased,
  sensitivityOf,
} from './protocol-fields.js';

/** A durable fact about the user. Times are ISO 8601. */
type WayfoldKeystone = {
  id: string;
  content: string;
  category: string;
  confidence?: number;
  importance?: number;
  source: string;
  status: 'active' | 'superseded' | 'deleted';
  sensitivity?: string;
  created_at?: string;
  last_confirmed_at?: string;
  generated_by?: string;
  last_confirmed_by?: string;
  /** From this day on it should be confirmed anew. */
  stale_after?: string;
  supersedes?: string;
  extensions?: JsonRecord;
};

const KEYSTONE_CATEGORIES = [
  'identity',
  'preference',
  'rule',
  'objective',
  'constraint',
  'relationship',
  'glossary',
  'other',
];
/** What tells an assistant how to work, in the order in which it counts. */
const DECLARATION_CATEGORIES = ['constraint', 'rule', 'preference'];
const DECLARATIONS_HEADING =
  'Current declarations (newest first; these supersede any conflicting prose above):';
const MAX_FRESH = 40;
const MAX_DECLARATIONS = 4;
const MAX_DECLARATION_LENGTH = 140;

export const KEYSTONE_SOURCE_MAP: Record<string, string> = {
  user_stated: 'user_stated',
  assistant_inferred: 'inferred',
  inferred: 'inferred',
  miner: 'inferred',
  imported: 'imported',
  import: 'imported',
};

/** Undefined for a record without content. */
export function normalizeKeystone(record: unknown): WayfoldKeystone | undefined {
  if (!isRecord(record) || !isNonEmptyString(record.content)) return undefined;
  const first = (...names: string[]) => textOf(names.map((name) => record[name]).find(Boolean));
  const category = lowerCased(record.category);
  const source = ownValue(KEYSTONE_SOURCE_MAP, lowerCased(record.source)) ?? 'other';
  const providerStatus = lowerCased(record.status) || 'active';
  const status = providerStatus === 'active' || providerStatus === 'deleted' ? providerStatus : 'superseded';
  return dropEmpty<WayfoldKeystone>({
    id: first('id', 'hash') || `ks_${toIdPart(record.content, 24)}`,
    content: record.content.trim(),
    category: KEYSTONE_CATEGORIES.includes(category) ? category : 'other',
    confidence: firstNumber(record.confidence),
    importance: firstNumber(record.importance),
    source,
    status,
    sensitivity: sensitivityOf(record.sensitivity),
    created_at: first('createdAt', 'created_at'),
    last_confirmed_at: first('lastConfirmedAt', 'last_confirmed_at'),
    generated_by: first('generated_by', 'generatedBy'),
    last_confirmed_by: first('last_confirmed_by', 'lastConfirmedBy'),
    stale_after: first('stale_after', 'staleAfter'),
    supersedes: first('supersedes'),
    extensions: extensionsOf({
      activation: firstNumber(record.activation),
      version: firstNumber(record.version),
      superseded_by: record.supersededBy,
      provider_status: providerStatus === status ? undefined : providerStatus,
      provider_source: source === 'other' ? textOf(record.source) : undefined,
      event_date: record.eventDate,
    }),
  });
}

/** What still holds, newest first. Nothing that was replaced or deleted gets past here. */
export function selectFreshKeystones(
  records: unknown,
  { limit = MAX_FRESH }: { limit?: number } = {},
): WayfoldKeystone[] {
  return listOf(records)
    .flatMap((record) => normalizeKeystone(record) ?? [])
    .filter(({ status }) => status === 'active')
    .map((keystone) => ({ keystone, timeMs: lastTimeOf(keystone) }))
    .sort((a, b) => b.timeMs - a.timeMs)
    .slice(0, limit)
    .map(({ keystone }) => keystone);
}

/**
 * The newest rules that the user has given, for below a text that may be older than they are. What must never be done
 * comes first, since there is room for few. Empty when there are none.
 */
export function renderCurrentDeclarations(
  approved: unknown,
  { limit = MAX_DECLARATIONS, today = localDay(Date.now()) }: { limit?: number; today?: string } = {},
): string {
  const current = selectFreshKeystones(approved, { limit: Number.POSITIVE_INFINITY }).filter(
    ({ sensitivity, stale_after }) => sensitivity !== 'high' && !(stale_after && dayOf(stale_after) <= today),
  );
  const lines = DECLARATION_CATEGORIES.flatMap((name) => current.filter(({ category }) => category === name))
    .slice(0, limit)
    .map(({ content, last_confirmed_at }) => {
      const confirmed = last_confirmed_at ? ` (confirmed ${dayOf(last_confirmed_at)})` : '';
      return `- ${clip(content, MAX_DECLARATION_LENGTH)}${confirmed}`;
    });
  return lines.length > 0 ? [DECLARATIONS_HEADING, ...lines].join('\n') : '';
}

/** A piece of an id for what has none. */
export function toIdPart(text: string, maxLength: number): string {
  return clip(text, maxLength).replace(/\W+/g, '_');
}

function lastTimeOf({ last_confirmed_at, created_at }: WayfoldKeystone): number {
  return Date.parse(last_confirmed_at ?? created_at ?? '') || 0;
}
