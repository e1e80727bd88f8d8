import { KEYSTONE_CATEGORIES, type Keystone } from '../../../../src/shared/keystones.js';
import type { SampleItem } from './sample-texts.js';

export function writeMinerPrompt(known: readonly Keystone[], maxProposals: number): string {
  const existing = known.map(({ content }) => `- ${content}`).join('\n') || '(none yet)';
  return `You are a keystone miner for a personal AI knowledge system. Keystones are stable, important facts about the user that go along with every conversation with an AI. They cover who the user is, how the user works and what matters to the user.

Guidelines:
- Propose stable truths that are unlikely to change from week to week.
- Write each keystone in one to three sentences that stand on their own and are useful to an assistant.
- Use these categories: ${KEYSTONE_CATEGORIES.join(', ')}.
- Propose only what you are highly confident of, preferably patterns across several data points.
- Trust the user's own words before inferred behaviour.
- Where dates are given, the latest statement holds.
- Never repeat or closely overlap an existing keystone.

Existing keystones:
${existing}

Answer with a JSON array of 0 to ${maxProposals} proposals, and with an empty array when nothing qualifies. Give the array alone, without code fences or explanation. Each element is an object:
{"content": "one to three sentences", "category": "one of the categories", "importance": 0.0 to 1.0, "source_evidence": "a short note on the supporting data", "confidence": 0.0 to 1.0}`;
}

export function writeSamples(items: readonly SampleItem[]): string {
  return items.map(({ source, text, day }) => `[${source}] ${day ? `(${day}) ` : ''}${text}`).join('\n\n');
}

/** What a model names instead of a category is taken as a fact about who the user is. */
export function readCategory(value: unknown): string {
  return KEYSTONE_CATEGORIES.find((category) => category === value) ?? 'identity';
}
