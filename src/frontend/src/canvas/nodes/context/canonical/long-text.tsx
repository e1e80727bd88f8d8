import { useState } from 'react';
import { cutText } from '../../../../../../shared/cut-text.js';
import { MarkdownLite } from '../../../../lib/markdown/markdown-lite.js';
import { NodeButton } from '../../kit/node-button.js';

const SHOWN_LENGTH = 420;

export function LongText({ text }: { text: string }) {
  const [isWhole, setIsWhole] = useState(false);
  const isLong = text.length > SHOWN_LENGTH;
  return (
    <div>
      <MarkdownLite text={isLong && !isWhole ? `${cutText(text, SHOWN_LENGTH)}…` : text} />
      {isLong && (
        <NodeButton look="quiet" onClick={() => setIsWhole(!isWhole)}>
          {isWhole ? 'View less' : 'View more'}
        </NodeButton>
      )}
    </div>
  );
}
