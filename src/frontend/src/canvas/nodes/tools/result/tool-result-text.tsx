/*
 * Shows a result's text and, below it, a badge such as "1 result". A count of 0 still gets one;
 * only undefined leaves it out.
 */
import { Badge } from '#lib/ui/badge.js';
import { countOf } from '#lib/words/count-of.js';
import { ToolResultPlainText } from './tool-result-plain-text.js';

export function ToolResultText({ text, count }: { text: string; count?: number }) {
  return (
    <>
      <ToolResultPlainText text={text} />
      {count !== undefined && (
        <p className="mt-1.5">
          <Badge>{countOf(count, 'result')}</Badge>
        </p>
      )}
    </>
  );
}
