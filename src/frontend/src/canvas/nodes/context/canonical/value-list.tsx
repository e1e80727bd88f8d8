/*
 * Lists items as single lines of text, only the first few to begin with, with a button that shows
 * the rest or hides it again.
 */
import { useState } from 'react';
import { toText } from '../../../graph/to-text.js';
import { NodeButton } from '../../kit/node-button.js';

const SHOWN_ITEMS = 5;

export function ValueList({ items }: { items: unknown[] }) {
  const [isWhole, setIsWhole] = useState(false);
  // Zero or less for up to five items, which leaves the button out. Eight items give '...and 3
  // more (view all)'.
  const hiddenCount = items.length - SHOWN_ITEMS;
  return (
    <div>
      <ul className="list-inside list-disc">
        {items.slice(0, isWhole ? undefined : SHOWN_ITEMS).map((item, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: items may repeat
          <li key={index} title={toText(item)} className="truncate">
            {toText(item)}
          </li>
        ))}
      </ul>
      {hiddenCount > 0 && (
        <NodeButton look="quiet" onClick={() => setIsWhole(!isWhole)}>
          {isWhole ? 'collapse list' : `...and ${hiddenCount} more (view all)`}
        </NodeButton>
      )}
    </div>
  );
}
