import { memo } from 'react';
import { MarkdownLite } from './markdown-lite.js';
import { useTypewriterReveal } from './use-typewriter-reveal.js';

type TypewriterTextProps = {
  text: string;
  /** While the text grows, if the user wants that typed out. */
  enabled: boolean;
  highlightTerm?: string;
  charsPerSecond?: number;
};

/** A text that is typed out while a model writes it. */
export const TypewriterText = memo(function TypewriterText(props: TypewriterTextProps) {
  const { text, enabled, highlightTerm, charsPerSecond } = props;
  const revealed = useTypewriterReveal(text, enabled, charsPerSecond);
  return <MarkdownLite text={revealed} highlightTerm={highlightTerm} />;
});
