/*
 * Turns the loose elements of a model's answer into decisions that name keystones by id. Elements
 * that name no known proposal, carry no known word or merge into nothing that can be found are
 * passed over.
 */
import type { LumoraKeystone, PendingLumoraKeystone } from '#shared/lumora/lumora-identity.js';
import { cutText } from '#shared/texts/cut-text.js';
import { isRecord, textOf } from '#shared/values/unknown-values.js';
import type { PendingDisposition } from './pending-dispositions.js';

const MAX_REASON_LENGTH = 500;

/** Reads a model's answer about a numbered list of proposals. The first usable decision on each of them counts. */
export function hydrateDispositions(
  answer: unknown[],
  batch: PendingLumoraKeystone[],
  active: LumoraKeystone[],
): PendingDisposition[] {
  const decided = new Map<string, PendingDisposition>();
  for (const element of answer.filter(isRecord)) {
    const id = findNamed(batch, element.pending, element.pendingId)?.id;
    const disposition = readWord(element.disposition);
    if (!id || !disposition || decided.has(id)) continue;
    const target = disposition === 'MERGE' ? findNamed(active, element.target, element.targetId) : null;
    // `null` means that no target is needed, `undefined` that a merge names none that exists. Such
    // an element does not use up the proposal: a later one may still decide on it.
    if (target === undefined) continue;
    decided.set(id, {
      id,
      disposition,
      targetId: target?.id ?? null,
      newContent: textOf(element.newContent).trim() || null,
      reason: cutText(textOf(element.reason).trim(), MAX_REASON_LENGTH) || null,
    });
  }
  return [...decided.values()];
}

function readWord(value: unknown): PendingDisposition['disposition'] | undefined {
  const word = textOf(value).trim().toUpperCase();
  return (['APPROVE', 'MERGE', 'DENY'] as const).find((known) => known === word);
}

/** By its number in the list, such as 3 or "P3", else by its id. */
function findNamed<Item extends { id: string }>(
  items: Item[],
  number: unknown,
  id: unknown,
): Item | undefined {
  // "P3" gives 3 and so the item at place 2. Text without digits gives NaN, and 0 or a number past
  // the end finds no item either; in each case the id decides.
  const place = typeof number === 'number' ? number : Number(/\d+/.exec(textOf(number))?.[0]);
  return items[place - 1] ?? items.find((item) => item.id === id);
}
