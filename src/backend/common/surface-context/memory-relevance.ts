/*
 * Scores one memory by adding up a table of independent rules, so a memory can collect points from
 * many rows. What the present conversation already holds loses far more than most rules can give
 * back.
 */
import { isUserVoiceMemory } from '../exchanges/user-voice.js';
import { isImportedTalk } from '../imports/imported.js';
import type { StoredEntry } from '../records/memory-entry.js';
import { ageInDays } from './entry-facts.js';

type RelevanceContext = {
  nowMs: number;
  currentProject?: string;
  /**
   * The bare graph name; the `graph:` prefix is added when tags are compared.
   */
  excludedGraph?: string;
  /** Lower-cased, like the hints. */
  keywords: readonly string[];
  /**
   * Must be lower-cased, as they are searched for in lower-cased content.
   */
  hints: readonly string[];
  /** How many of the memories to choose from come from the same source. */
  countOfSource: (entry: StoredEntry) => number;
};

export const BULK_SOURCE_SIZE = 50;
const RARE_SOURCE_SIZE = 10;
const TURNING_POINTS = ['decision', 'milestone', 'insight', 'problem', 'solution'];
const CONVERSATIONS = ['cursor_chat', 'imported_chatgpt_memory', 'imported_memory', 'conversation'];
const SELF_DESCRIPTIONS = ['identity', 'profile', 'name', 'self'];

/** How much a memory helps in the present conversation, which needs no repetition of itself. */
export function scoreMemory(entry: StoredEntry, context: RelevanceContext): number {
  const { nowMs, currentProject, excludedGraph, keywords, hints, countOfSource } = context;
  const { type, content, tags = [] } = entry;
  const text = content.toLowerCase();
  const age = ageInDays(entry, nowMs);
  const has = (tag: string) => tags.includes(tag);
  const foundHints = hints.filter((hint) => text.includes(hint)).length;

  // Every row that applies counts. A decision gets 6 + 8 = 14 and a milestone 6 + 12 = 18. Ages
  // overlap as well: 3 days give 5, 10 days 2 + 4 = 6, and 100 days 4 + 3 + 2 = 9, so old memories
  // can outdo those of this week. The keyword row needs more than half: 3 of 5 apply, 2 of 4 do
  // not, nor does an empty list.
  const points: [applies: boolean, points: number][] = [
    [excludedGraph !== undefined && has(`graph:${excludedGraph}`), -50],
    [has('current_conversation'), -40],
    [keywords.filter((keyword) => text.includes(keyword)).length > keywords.length / 2, -20],

    [age < 1, 8],
    [age >= 1 && age < 7, 5],
    [age >= 7 && age < 30, 2],
    [age > 7, 4],
    [age > 30, 3],
    [age > 90, 2],

    [countOfSource(entry) > BULK_SOURCE_SIZE, -5],
    [countOfSource(entry) < RARE_SOURCE_SIZE, 3],

    [TURNING_POINTS.includes(type), 6],
    [CONVERSATIONS.includes(type) || isImportedTalk(entry), 8],
    [type === 'project_metadata', -25],
    [type === 'milestone', 12],
    [type === 'journal_entry', 10],
    [type === 'decision', 8],

    [has('pinned'), 25],
    [currentProject !== undefined && has(`project:${currentProject}`), 12],
    [has('identity'), 10],
    [has('speaker:user') && isUserVoiceMemory(entry), 6],
    [has('solution'), 7],
    [has('problem') && has('recent'), 5],
    [has('troubleshooting'), 4],
    [has('deployment'), 3],
    [has('learning') || has('insight'), 5],

    [content.length > 1000, 3],
    [content.length > 500, 2],
    [content.length < 50 && !tags.some((tag) => SELF_DESCRIPTIONS.includes(tag.toLowerCase())), -1],
  ];
  // Starts from 3 points for each hint found, so the sum can end below zero.
  return points.reduce((score, [applies, added]) => score + (applies ? added : 0), 3 * foundHints);
}
