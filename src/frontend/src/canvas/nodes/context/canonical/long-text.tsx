/*
 * Shows a text as Markdown, cut short at first if it is long, with a button that switches between
 * the short and the whole form. The choice is local state and is lost on unmounting.
 */
import { useState } from 'react';
import { MarkdownLite } from '#lib/markdown/markdown-lite.js';
import { shortenText } from '#shared/texts/cut-text.js';
import { NodeButton } from '../../kit/node-button.js';

const SHOWN_LENGTH = 420;

export function LongText({ text }: { text: string }) {
  const [isWhole, setIsWhole] = useState(false);
  // A text of exactly 420 characters gets no button.
  const isLong = text.length > SHOWN_LENGTH;
  return (
    <div>
      <MarkdownLite text={isWhole ? text : shortenText(text, SHOWN_LENGTH)} />
      {isLong && (
        <NodeButton look="quiet" onClick={() => setIsWhole(!isWhole)}>
          {isWhole ? 'View less' : 'View more'}
        </NodeButton>
      )}
    </div>
  );
}
