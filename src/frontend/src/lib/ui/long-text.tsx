import { useState } from 'react';

/** A text that shows its beginning only, until somebody wants the rest. */
export function LongText({ text, limit }: { text: string; limit: number }) {
  const [isWhole, setIsWhole] = useState(false);
  if (text.length <= limit) return <p className="whitespace-pre-wrap break-words">{text}</p>;
  return (
    <p className="whitespace-pre-wrap break-words">
      {isWhole ? text : `${cutAt(text, limit)}…`}{' '}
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

/** Half of a character that takes two code units would show as a question mark. */
function cutAt(text: string, limit: number): string {
  return /[\uD800-\uDBFF]/.test(text[limit - 1]!) ? text.slice(0, limit - 1) : text.slice(0, limit);
}
