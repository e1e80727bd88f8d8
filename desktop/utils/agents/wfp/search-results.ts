import { withoutTurn } from '#shared/memory/turn-tag.js';
import { readAnswer } from '#shared/memory/turn-text.js';
import {
  isRecord,
  type JsonRecord,
  listOf,
  ownValue,
  recordOf,
  textOf,
} from '#shared/values/unknown-values.js';
import { withoutAddedStart } from '#store/exchanges/write-for-models.js';
import { learnedBy } from '#store/records/learned.js';
import {
  clip,
  dropEmpty,
  extensionsOf,
  firstNumber,
  isNonEmptyString,
  lowerCased,
  sensitivityOf,
} from './protocol-fields.js';

/** One find of a search, with how much authority it has. */
export type WayfoldSearchResult = {
  id?: string;
  type: string;
  /** Who stands behind it: see `ORIGIN_BY_TYPE`. */
  origin: string;
  snippet?: string;
  score?: number;
  timestamp?: string;
  sensitivity?: string;
  source_system: string;
  source_id?: string;
  extensions?: JsonRecord;
  /** The user should be asked whether it still holds. */
  stale?: true;
};

const MAX_SNIPPET_LENGTH = 700;
const MAX_DATA_LENGTH = 2000;

/**
 * `user_stated`: the user said it. `approved`: the user approved it. `recorded`: what was said or written, by whomever.
 * `imported`: material from outside. `generated`: derived by a model, as is assumed of every unknown type.
 */
export const ORIGIN_BY_TYPE: Record<string, string> = {
  keystone: 'approved',
  profile: 'user_stated',
  identity: 'user_stated',
  conversation: 'recorded',
  chat: 'recorded',
  notebook_page: 'recorded',
  journal: 'recorded',
  document: 'imported',
  document_chunk: 'imported',
  document_summary: 'imported',
  summary: 'generated',
  memo: 'generated',
  consolidation: 'generated',
  self_note: 'generated',
  identity_profile: 'generated',
};

export function normalizeSearchResult(record: unknown): WayfoldSearchResult | undefined {
  if (!isRecord(record)) return undefined;
  const { id, content, timestamp, score, similarity, __score, _score } = record;
  const data = recordOf(record.data);
  const type = String(record.type || 'unknown');
  const idText = String(id ?? '');
  return dropEmpty<WayfoldSearchResult>({
    id: idText,
    type,
    origin: originOf(record, type),
    snippet: clip(content, MAX_SNIPPET_LENGTH),
    score: firstNumber(score, similarity, __score, _score),
    timestamp: textOf(timestamp),
    sensitivity: sensitivityOf(record.sensitivity || data.sensitivity),
    source_system: 'kestrelbay',
    source_id: idText,
    extensions: extensionsOf({
      provider_status: readStatus(record),
      tags: withoutTurn(listOf(record.tags).map(String)),
      data: record.data && JSON.stringify(record.data).length <= MAX_DATA_LENGTH ? record.data : undefined,
    }),
  });
}

/** The lifecycle of keystones lies in the tags of their memories. */
export function readStatus(record: JsonRecord): string {
  return findTag(record, 'status:') || lowerCased(record.status || recordOf(record.data).status);
}

/** Finds the keystone that a find is a copy of: they share their text, but not their ids. */
export function contentKeyOf(content: unknown): string {
  return clip(withoutAddedStart(textOf(content)), MAX_SNIPPET_LENGTH).toLowerCase();
}

function originOf(record: JsonRecord, type: string): string {
  const speaker = findTag(record, 'speaker:');
  // What an AI has sent to another one stands there as if the user had said it, and a question comes with its answer.
  const isOwn =
    speaker === 'user' &&
    learnedBy(record).author === undefined &&
    readAnswer(textOf(record.content)) === undefined;
  if (isNonEmptyString(speaker)) return isOwn ? 'user_stated' : 'recorded';
  return ownValue(ORIGIN_BY_TYPE, type) ?? 'generated';
}

function findTag({ tags }: JsonRecord, prefix: string): string {
  const tag = listOf(tags)
    .map(String)
    .find((each) => each.startsWith(prefix));
  return (tag ?? '').slice(prefix.length).toLowerCase();
}
