/*
 * Holds the drawn inspirations and the locks on them, and asks the server for a whole new hand or
 * for a single facet. Answers are merged into the current hand, and `cards` is derived from hand
 * and locks at each render, in the order of `INSPIRATION_FACETS`.
 */
import { useState } from 'react';
import { sendJson } from '#lib/server/api.js';
import { attempt, useAttempts } from '#lib/server/use-attempts.js';
import {
  type DrawnHand,
  type DrawRequest,
  INSPIRATION_FACETS,
  type InspirationFacet,
  type InspirationHand,
} from '#shared/graph/glimmerwork.js';

/** The inspirations that go along with the next commission. A draw that fails changes nothing. */
export function useHand(request: Pick<DrawRequest, 'category' | 'mode'>) {
  const [hand, setHand] = useState<InspirationHand | null>(null);
  const [locked, setLocked] = useState<readonly InspirationFacet[]>([]);
  const draws = useAttempts();

  async function ask(axes?: InspirationFacet[]): Promise<InspirationHand> {
    const body: DrawRequest = { ...request, category: request.category || 'beautiful', axes };
    return (await sendJson<DrawnHand>('POST', '/api/glimmerwork/draw', body)).hand ?? {};
  }

  async function draw(): Promise<void> {
    const drawn = await ask();
    setHand((hand) => {
      // With a locked palette "rust and teal", a draw that brings "grey" still ends with "rust and
      // teal". Locked facets without text are left out, so they cannot blank what was drawn.
      const kept = locked.filter((facet) => hand?.[facet]).map((facet) => [facet, hand![facet]]);
      return { ...drawn, ...Object.fromEntries(kept) };
    });
  }

  async function reroll(facet: InspirationFacet): Promise<void> {
    const text = (await ask([facet]))[facet];
    // An answer without text for this facet leaves the old card in place.
    if (text) setHand((hand) => ({ ...hand, [facet]: text }));
  }

  function toggleLock(facet: InspirationFacet): void {
    setLocked((locked) =>
      locked.includes(facet) ? locked.filter((other) => other !== facet) : [...locked, facet],
    );
  }

  const cards = INSPIRATION_FACETS.flatMap((facet) => {
    const text = hand?.[facet];
    return text ? [{ facet, text, isLocked: locked.includes(facet) }] : [];
  });
  const failure = 'Nothing was drawn';
  return {
    cards,
    hasHand: hand !== null,
    isDrawing: draws.isRunning(),
    // Only a full draw runs through `draws`, which `isDrawing` reads; a reroll leaves it alone.
    draw: () => draws.attempt(failure, draw),
    reroll: (facet: InspirationFacet) => attempt(failure, () => reroll(facet)),
    toggleLock,
  };
}
