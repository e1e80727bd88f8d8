/*
 * Lists the calls of a group as cards in a scrolling section. It holds no state: the parent keeps
 * the id of the open card and the views, and gets a complete new value for each change. Cards are
 * known by their place in the list, so if calls changed places, an open card or a chosen view
 * would stay with the place and not move with the call.
 */
import type { ToolCall } from '../tool-call-data.js';
import { type CardView, ToolCallCard } from './tool-call-card.js';

type ToolCallCardsProps = {
  calls: ToolCall[];
  /**
   * Must give a different id for each index, and the same one at every render.
   */
  cardIdOf: (index: number) => string;
  /**
   * Undefined, or an id that no card has, leaves them all closed.
   */
  openCardId: string | undefined;
  onOpen: (cardId: string | undefined) => void;
  /** How the user wants to see the cards, by index. */
  views: Record<number, CardView>;
  onChangeViews: (views: Record<number, CardView>) => void;
};

/**
 * Stands in for cards without an entry in views, so an entry is needed only once the user changes
 * something.
 */
const FIRST_VIEW: CardView = { format: 'formatted', tab: 'result' };

/** A card for each call of a group; one of them can be open. */
export function ToolCallCards({
  calls,
  cardIdOf,
  openCardId,
  onOpen,
  views,
  onChangeViews,
}: ToolCallCardsProps) {
  return (
    <section className="nodrag nowheel flex max-h-100 min-h-15 flex-auto flex-col gap-1.5 overflow-y-auto border-line border-t px-3 py-2 group-data-sized/node:max-h-none group-data-sized/node:flex-1">
      <header className="flex justify-between gap-2 text-ink-faint text-xs">
        <h4 className="font-medium text-ink-soft">Tool Details ({calls.length})</h4>
        Click tool to expand
      </header>
      {calls.length === 0 && <p className="text-ink-faint text-sm">No tool calls available</p>}
      {calls.map((call, index) => {
        // Serves both as the React key and as the mark of the open card.
        const cardId = cardIdOf(index);
        const isOpen = cardId === openCardId;
        return (
          <ToolCallCard
            key={cardId}
            call={call}
            isOpen={isOpen}
            onToggle={() => onOpen(isOpen ? undefined : cardId)}
            view={views[index] ?? FIRST_VIEW}
            onChangeView={(view) => onChangeViews({ ...views, [index]: view })}
          />
        );
      })}
    </section>
  );
}
