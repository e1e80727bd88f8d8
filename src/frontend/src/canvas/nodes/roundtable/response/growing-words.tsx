import { useGrowingText } from '#lib/markdown/growing-texts.js';
import { TypewriterText } from '#lib/markdown/typewriter-text.js';
import { useTypewriterEnabled } from '#lib/markdown/use-typewriter-enabled.js';
import { useCanvasSearch } from '../../../find/canvas-search.js';
import { GrowingRoom } from '../../kit/answer/growing-room.js';
import { nameGrowingText } from './roundtable-data.js';

type GrowingWordsProps = {
  nodeId: string;
  speaker: string;
  /** What the graph has of them. */
  saved: string;
};

/** What one of the models at the table is writing now. */
export function GrowingWords({ nodeId, speaker, saved }: GrowingWordsProps) {
  const { term } = useCanvasSearch();
  const text = useGrowingText(nameGrowingText(nodeId, speaker), saved);
  const enabled = useTypewriterEnabled();
  return (
    <GrowingRoom isGrowing>
      <TypewriterText text={text} enabled={enabled} highlightTerm={term} />
    </GrowingRoom>
  );
}
