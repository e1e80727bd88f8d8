import { useGrowingText } from '#lib/markdown/growing-texts.js';
import { TypewriterText } from '#lib/markdown/typewriter-text.js';
import { useTypewriterEnabled } from '#lib/markdown/use-typewriter-enabled.js';
import type { ChatSegment } from '../node-data.js';

type GrowingTextProps = {
  nodeId: string;
  segment: Partial<ChatSegment>;
  /** What a reader sees of the text. */
  read: (text: string) => string;
  highlightTerm?: string;
};

/** A text of an answer, also while the model writes it. */
export function GrowingText({ nodeId, segment, read, highlightTerm }: GrowingTextProps) {
  const { content = '', isGrowing = false } = segment;
  const newest = useGrowingText(nodeId, content);
  const enabled = useTypewriterEnabled() && isGrowing;
  return <TypewriterText text={read(isGrowing ? newest : content)} {...{ enabled, highlightTerm }} />;
}
