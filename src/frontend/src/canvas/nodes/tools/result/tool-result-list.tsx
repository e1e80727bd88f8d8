/*
 * Shows a result's entries as a numbered list, each cut to a short text, and counts those beyond
 * the limit.
 */
import { cutText } from '#shared/texts/cut-text.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';

const MOST_ITEMS = 20;
const LONGEST_ITEM = 120;

export function ToolResultList({ items }: { items: unknown[] }) {
  // Zero or negative for a list that fits, which shows no extra line; 21 entries give "+1
  // more...".
  const hiddenCount = items.length - MOST_ITEMS;
  return (
    <>
      <ol className="divide-y divide-line">
        {items.slice(0, MOST_ITEMS).map((item, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a result never changes
          <li key={index} className="flex gap-2 py-1">
            <span className="shrink-0 font-mono text-ink-faint text-xs leading-5">{index + 1}.</span>
            <span className="min-w-0 break-words">{cutText(describeItem(item), LONGEST_ITEM)}</span>
          </li>
        ))}
      </ol>
      {hiddenCount > 0 && <p className="pt-1 text-ink-faint text-xs">+{hiddenCount} more...</p>}
    </>
  );
}

function describeItem(item: unknown): string {
  if (typeof item === 'string') return item;
  const { content, title, name, text, snippet } = recordOf(item);
  // The first field with text wins, in this order. An entry without one is shown as JSON, so null
  // reads "null".
  return [content, title, name, text, snippet].map(textOf).find(Boolean) ?? JSON.stringify(item);
}
