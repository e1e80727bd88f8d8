import { FAMILY_KEYS, MODEL_FAMILIES, NAMED_PROVIDERS } from '#shared/models/catalog.js';
import type { ParticipantKey } from '../participants.js';

const RULES = `Speaking format:
- Speak in the first person and write one single message: no transcript format, no speaker labels, and no scripting of other speakers' turns.
- The context above your turn may hold questions that were addressed to the user or to other models. They are not yours to answer: answer only what is directed at you or at the whole panel.

Capability honesty:
- In this turn you have no direct file access, no persistent memory between turns and no tool use, unless the prompt explicitly grants them. When you are unsure whether you can do something, say so rather than confabulate.`;

/** Tells a small model who it is. Without it, such models take the roundtable for a play and write every part. */
export function buildLocalRoundtablePreamble(
  modelName: string,
  participants: ReadonlySet<ParticipantKey>,
): string {
  return `You are a local model running on the user's machine via Kestrelbay. Your model is: ${modelName}.

You are participating in a multi-model roundtable. ${describeCompany(participants)}

${RULES}`;
}

function describeCompany(participants: ReadonlySet<ParticipantKey>): string {
  const others = NAMED_PROVIDERS.filter((id) => participants.has(FAMILY_KEYS[id]));
  const names = others.map((id) => MODEL_FAMILIES[id]);
  if (names.length === 0) {
    return 'You are the sole participant in this round; a separate synthesizer frames your response after.';
  }
  const list = new Intl.ListFormat('en-US').format(names);
  return `Other participants in this round: ${list}. A separate synthesizer combines all responses after this turn.`;
}
