import { MarkdownLite } from '#lib/markdown/markdown-lite.js';
import { useCanvasSearch } from '../../../find/canvas-search.js';
import { stripSpeakerPrefix } from '../../kit/answer/strip-speaker-prefix.js';
import type { ChatResponseData } from '../../kit/node-data.js';
import { extractLocalDisplayText } from './local-stream-text.js';

/** A local model's answer appears as it is made, so it needs no typing out. */
export function LocalAnswer({ data: { content = '', streamStatus } }: { data: ChatResponseData }) {
  const { term } = useCanvasSearch();
  const text = stripSpeakerPrefix(extractLocalDisplayText(content));
  return (
    <>
      <MarkdownLite text={text} highlightTerm={term} />
      {!text && streamStatus === 'pending' && <p className="text-ink-faint italic">Waiting for model...</p>}
    </>
  );
}
