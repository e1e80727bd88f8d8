import { useGrowingText } from '#lib/markdown/growing-texts.js';
import { MarkdownLite } from '#lib/markdown/markdown-lite.js';
import { useCanvasSearch } from '../../../find/canvas-search.js';
import { stripSpeakerPrefix } from '../../kit/answer/strip-speaker-prefix.js';
import type { ChatResponseData } from '../../kit/node-data.js';
import { extractLocalDisplayText } from './local-stream-text.js';

/** A local model's answer appears as it is made, so it needs no typing out. */
export function LocalAnswer({ nodeId, data }: { nodeId: string; data: ChatResponseData }) {
  const { content = '', streamStatus } = data;
  const { term } = useCanvasSearch();
  const text = stripSpeakerPrefix(extractLocalDisplayText(useGrowingText(nodeId, content)));
  return (
    <>
      <MarkdownLite text={text} highlightTerm={term} />
      {!text && streamStatus === 'pending' && <p className="text-ink-faint italic">Waiting for model...</p>}
    </>
  );
}
