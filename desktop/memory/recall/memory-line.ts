/*
 * Writes a found memory as one line for a model: source, time, score and title in brackets, then
 * the part of its text cut for the question. Writing a line also has effects, as the snippet and
 * any outside origin are noted for other parts of the program.
 */
import { readConversationTitle } from '#shared/memory/conversation-title.js';
import { hasDatesInText } from '#shared/memory/date-of-event.js';
import { monthOfMemo } from '#shared/memory/memo-month.js';
import { tagValue } from '#shared/memory/tag-value.js';
import { countOf } from '#shared/texts/count-of.js';
import { toLine } from '#shared/texts/to-line.js';
import { DAY_MS, HOUR_MS } from '#shared/values/durations.js';
import { toDate } from '#shared/values/local-day.js';
import { writeForModels } from '#store/exchanges/write-for-models.js';
import { findOutsideOrigin } from '#store/imports/imported.js';
import { notePassage } from '#store/privacy/told-passages.js';
import type { FoundMemory } from '#store/search/search-memories.js';
import { noteRecalledTexts } from '../../utils/tools/consent/outside-texts.js';
import { cutSnippet } from './snippet.js';

/** One memory as the model reads it, with its origin, its age, and where to find the rest. */
export function writeMemoryLine(memory: FoundMemory, question: string, nowMs: number): string {
  const { id, type, tags, __score: score = 0 } = memory;
  // A source such as "chat:web" shows as "chat"; without the tag, the type stands in.
  const source = tagValue(tags, 'source:')?.split(':')[0] ?? (type.toLowerCase() || 'memory');
  const title = readConversationTitle(memory).trim();
  const origin = title ? ` · from "${title}"` : '';
  const text = toLine(writeForModels(memory));
  const snippet = cutSnippet(text, question);
  notePassage(snippet, memory);
  noteRecalledTexts(...[findOutsideOrigin(memory) ?? []].flat());
  // The id is given only where the snippet differs from the full text, so there is more to fetch.
  const handle = snippet === text ? '' : ` ⟨id: ${id}⟩`;
  return `- [${source}${describeTime(memory, nowMs)} · relevance ${score.toFixed(2)}${origin}] ${snippet}${handle}`;
}

function describeTime(memory: Pick<FoundMemory, 'type' | 'timestamp' | 'tags'>, nowMs: number): string {
  if (hasDatesInText(memory)) return '';
  const { timestamp, tags } = memory;
  const month = monthOfMemo(tags);
  // A memo of a whole month is dated by that month, without a day, but its age still counts from
  // the timestamp.
  const date = toDate(month ?? timestamp);
  if (Number.isNaN(date.getTime())) return '';
  const day = date.toLocaleDateString('en-US', {
    month: 'short',
    ...(!month && { day: 'numeric' }),
    year: 'numeric',
  });
  const age = humanizeAge(nowMs - toDate(timestamp).getTime());
  return age ? `, ${day}, ${age}` : `, ${day}`;
}

/** Empty for what lies in the future. */
export function humanizeAge(ms: number): string {
  const hours = ms / HOUR_MS;
  const days = ms / DAY_MS;
  // Must come first, or a negative age would pass as "just now".
  if (!Number.isFinite(ms) || ms < 0) return '';
  if (hours < 1) return 'just now';
  if (hours < 24) return countBack(hours, 'hour');
  // From 24 up to 36 hours; at 36, rounding gives "2 days ago".
  if (days < 1.5) return 'yesterday';
  if (days < 14) return countBack(days, 'day');
  if (days < 60) return countBack(days / 7, 'week');
  if (days < 365) return countBack(days / 30, 'month');
  return countBack(days / 365, 'year');
}

function countBack(amount: number, unit: string): string {
  return `${countOf(Math.round(amount), unit)} ago`;
}
