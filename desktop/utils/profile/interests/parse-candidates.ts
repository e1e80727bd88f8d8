/*
 * Reads interest candidates from a model's answer, wherever its JSON holds the list, and gives
 * them all the same source. Entries without a title fall out, so the result may be empty although
 * the model's list was not.
 */
import type { InterestCandidate } from '#shared/news/interests.js';
import { isRecord } from '#shared/values/unknown-values.js';
import { fieldText, shortenTitle } from '../../models/model-output/field-text.js';
import { parseModelJson } from '../../models/model-output/parse-model-json.js';

const MAX_TITLE_LENGTH = 120;

/** Where a model gives its list another name, the likeliest one counts. */
const LIST_NAMES = ['interest', 'topic', 'item', 'result'];

/** Undefined when the answer holds no list; an empty list is an answer. */
export function parseCandidates(text: string): InterestCandidate[] | undefined {
  return findList(parseModelJson(text))
    ?.filter(isRecord)
    .map(({ title, description }) => ({
      title: shortenTitle(fieldText(title), MAX_TITLE_LENGTH),
      description: fieldText(description),
      source: 'lumora-proposed' as const,
      minedFrom: 'keystones-synthesis' as const,
    }))
    .filter(({ title }) => title);
}

function findList(value: unknown): unknown[] | undefined {
  if (Array.isArray(value)) return value;
  if (!isRecord(value)) return undefined;
  if (Array.isArray(value.interests)) return value.interests;
  const lists = Object.entries(value).filter((entry): entry is [string, unknown[]] =>
    Array.isArray(entry[1]),
  );
  // The order of names outranks the order of keys: with `results` before `suggestedTopics`, the
  // latter is taken, as "topic" comes first here.
  for (const name of LIST_NAMES) {
    const list = lists.find(([key]) => key.toLowerCase().includes(name));
    if (list) return list[1];
  }
  // With no likely name the first array counts, and with no array the answer is undefined.
  return lists[0]?.[1];
}
