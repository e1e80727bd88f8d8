import { KEYSTONE_CATEGORIES, type Keystone } from '#shared/memory/keystones.js';
import { listOf } from '#shared/values/unknown-values.js';
import type { SampleItem } from './sample-texts.js';

/** Only the model can tell whether other words say the same as what is `known`, or as what the user has `declined`. */
export function writeMinerPrompt(
  { known, declined }: Record<'known' | 'declined', readonly Keystone[]>,
  maxProposals: number,
): string {
  const list = (keystones: readonly Keystone[]) =>
    keystones.map(({ content }) => `- ${content}`).join('\n') || '(none yet)';
  return `You are a keystone miner for a personal AI knowledge system. Keystones are stable, important facts about the user that go along with every conversation with an AI. They cover who the user is, how the user works and what matters to the user.

Guidelines:
- Propose stable truths that are unlikely to change from week to week.
- Write each keystone in one to three sentences that stand on their own and are useful to an assistant.
- Use these categories: ${KEYSTONE_CATEGORIES.join(', ')}.
- Propose only what you are highly confident of, preferably patterns across several data points.
- Trust the user's own words before inferred behaviour.
- Where dates are given, the latest statement holds.
- Never say again what an existing keystone says, in whatever words. Where one holds no longer, propose what holds now.

Existing keystones:
${list(known)}

Declined by the user, never to be proposed again in any words:
${list(declined)}

Answer with a JSON array of 0 to ${maxProposals} proposals, and with an empty array when nothing qualifies. Give the array alone, without code fences or explanation. Each element is an object:
{"content": "one to three sentences", "category": "one of the categories", "importance": 0.0 to 1.0, "source_evidence": "a short note on the supporting data", "sources": [the numbers of all data that it rests on], "confidence": 0.0 to 1.0}`;
}

export function writeSamples(items: readonly SampleItem[]): string {
  return items
    .map(({ source, text, day }, place) => `${place + 1}. [${source}] ${day ? `(${day}) ` : ''}${text}`)
    .join('\n\n');
}

/** Those that a proposal names as its sources. Where it names none, it may come from any. */
export function findSources(sources: unknown, items: readonly SampleItem[]): readonly SampleItem[] {
  const named = listOf(sources).flatMap((number) => items[Number(number) - 1] ?? []);
  return named.length > 0 ? named : items;
}

/** What a model names instead of a category is taken as a fact about who the user is. */
export function readCategory(value: unknown): string {
  return KEYSTONE_CATEGORIES.find((category) => category === value) ?? 'identity';
}
