/*
 * Shows a text of up to `limit` characters whole, and a longer one shortened, with a button that
 * switches between the two forms.
 */
import { useState } from 'react';
import { shortenText } from '#shared/texts/cut-text.js';

/** A text that shows its beginning only, until somebody wants the rest. */
export function LongText({ text, limit }: { text: string; limit: number }) {
  const [isWhole, setIsWhole] = useState(false);
  // A text of exactly `limit` characters still counts as short, so no button appears that would
  // reveal nothing more.
  if (text.length <= limit) return <p className="whitespace-pre-wrap break-words">{text}</p>;
  return (
    <p className="whitespace-pre-wrap break-words">
      {isWhole ? text : shortenText(text, limit)}{' '}
      <button
        type="button"
        aria-expanded={isWhole}
        onClick={() => setIsWhole(!isWhole)}
        className="whitespace-nowrap text-ink-faint underline decoration-line-strong underline-offset-4 hover:text-ink"
      >
        {isWhole ? 'Show less' : 'Show more'}
      </button>
    </p>
  );
}
