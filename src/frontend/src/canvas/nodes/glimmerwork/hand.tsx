/*
 * Shows the drawn inspirations as a row of small cards, with one button to draw them all and two
 * on each card to lock it or exchange it. It keeps no state: the cards, their locks and the
 * actions come from the `useHand` result that the parent passes in, so the same hand can also go
 * into the commission.
 */
import { Dices, Lock, LockOpen } from 'lucide-react';
import { NodeButton } from '../kit/node-button.js';
import { NodeIconButton } from '../kit/node-icon-button.js';
import type { useHand } from './use-hand.js';

/** The inspirations that are offered to the model, each to be kept or exchanged. */
export function Hand({ hand }: { hand: ReturnType<typeof useHand> }) {
  // `hasHand` and `cards` can differ: a draw that comes back empty leaves a hand without cards, so
  // the button says "Redraw" while no list is shown.
  const { cards, hasHand, isDrawing, draw, reroll, toggleLock } = hand;
  return (
    <section aria-label="Inspiration" className="flex flex-col gap-1.5">
      <div className="flex items-center justify-between">
        <span className="font-medium text-ink-soft text-xs">Inspiration</span>
        <NodeButton
          title="Draw a hand from the inspiration deck — offered to the model, not imposed"
          isBusy={isDrawing}
          onClick={() => void draw()}
        >
          {hasHand ? 'Redraw' : 'Draw a hand'}
        </NodeButton>
      </div>
      {cards.length > 0 && (
        <ul className="flex flex-wrap gap-1">
          {cards.map(({ facet, text, isLocked }) => (
            <li
              key={facet}
              className="flex max-w-full items-center rounded-md border border-line bg-ground pl-2 text-ink-soft text-xs"
            >
              <span title={`${facet}: ${text}`} className="max-w-45 truncate">
                {text}
              </span>
              <NodeIconButton
                icon={isLocked ? Lock : LockOpen}
                label={isLocked ? 'Unlock' : 'Lock — keep on redraw'}
                className={isLocked ? 'px-1! text-(--node-hue)!' : 'px-1!'}
                onClick={() => toggleLock(facet)}
              />
              <NodeIconButton icon={Dices} label="Reroll this one" onClick={() => void reroll(facet)} />
            </li>
          ))}
        </ul>
      )}
    </section>
  );
}
