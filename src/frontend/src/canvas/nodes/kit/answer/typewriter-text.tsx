import { memo } from 'react';
import { MarkdownLite } from '#lib/markdown/markdown-lite.js';
import { useTypewriterReveal } from './use-typewriter-reveal.js';

type TypewriterTextProps = {
  text: string;
  enabled: boolean;
  timestamp?: string;
  highlightTerm?: string;
  charsPerSecond?: number;
};

/** Types a fresh answer out. The whole text lies invisibly below, so that its node has its final size from the start. */
export const TypewriterText = memo(function TypewriterText({
  text,
  enabled,
  timestamp,
  highlightTerm,
  charsPerSecond,
}: TypewriterTextProps) {
  const revealed = useTypewriterReveal(text, enabled, timestamp, charsPerSecond);
  const isTyping = revealed.length < text.length;
  return (
    <div className="grid *:min-w-0 *:[grid-area:1/1]">
      {isTyping && (
        <div aria-hidden className="pointer-events-none invisible select-none">
          <MarkdownLite text={text} />
        </div>
      )}
      <div key="revealed">
        <MarkdownLite text={revealed} highlightTerm={highlightTerm} />
      </div>
    </div>
  );
});
