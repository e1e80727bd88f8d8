import { isRecord, type JsonRecord, listOf, textOf } from '#shared/values/unknown-values.js';
import { type CursorTurn, readTime } from './cursor-turn.js';
import type { CursorThread } from './threads.js';

export type StitchedTurns = { turns: CursorTurn[]; rawPromptCount: number; dedupedPromptCount: number };

type KeptPrompt = { text: string; prompt: JsonRecord; generation: JsonRecord };

export const PROMPTS_KEY = 'aiService.prompts';
export const GENERATIONS_KEY = 'aiService.generations';

const MIN_ANSWER_LENGTH = 100;

/** What a workspace itself still knows of its chats: mostly the user's half, and not which thread it belongs to. */
export function stitchTurns(items: Map<string, unknown>, threads: readonly CursorThread[]): StitchedTurns {
  const prompts = listOf(items.get(PROMPTS_KEY));
  const generations = listOf(items.get(GENERATIONS_KEY));
  const kept = keepFinalPrompts(prompts, generations);
  const thread = findLatest(threads);
  const place = { composerId: thread?.composerId || undefined, composerName: thread?.name ?? undefined };
  const turns = [...kept.values()].flatMap(({ text, prompt, generation }): CursorTurn[] => {
    const unixMs = readTime(generation.unixMs);
    const question: CursorTurn = { role: 'user', text, unixMs, commandType: prompt.commandType, ...place };
    const answer = textOf(generation.textDescription);
    // Newer versions put the user's own prompt there.
    const isAnswer = answer.trim().length >= MIN_ANSWER_LENGTH && !kept.has(draftKey(answer));
    if (!isAnswer) return [question];
    const generationUUID = textOf(generation.generationUUID) || undefined;
    return [question, { role: 'assistant', text: answer, unixMs, generationUUID, ...place }];
  });
  return { turns, rawPromptCount: prompts.length, dedupedPromptCount: kept.size };
}

/** The longest of the drafts that begin alike, in the order in which those stand. */
function keepFinalPrompts(prompts: unknown[], generations: unknown[]): Map<string, KeptPrompt> {
  const kept = new Map<string, KeptPrompt>();
  for (const [place, prompt] of prompts.entries()) {
    const text = isRecord(prompt) ? textOf(prompt.text).trim() : '';
    const key = draftKey(text);
    if (!isRecord(prompt) || !text || text.length <= (kept.get(key)?.text.length ?? 0)) continue;
    // To the end: it takes the place of the later draft.
    kept.delete(key);
    const generation = generations[place];
    kept.set(key, { text, prompt, generation: isRecord(generation) ? generation : {} });
  }
  return kept;
}

function draftKey(text: string): string {
  return text.trim().slice(0, 100).toLowerCase();
}

function findLatest(threads: readonly CursorThread[]): CursorThread | undefined {
  return [...threads].sort((a, b) => (b.lastUpdatedAt ?? 0) - (a.lastUpdatedAt ?? 0))[0];
}
