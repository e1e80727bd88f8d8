import { MarkdownLite } from '#lib/markdown/markdown-lite.js';
import { ownValue } from '#shared/values/unknown-values.js';
import { useCanvasSearch } from '../../../find/canvas-search.js';
import { GrowingText } from '../../kit/answer/growing-text.js';
import { stripSpeakerPrefix } from '../../kit/answer/strip-speaker-prefix.js';
import type { ChatResponseData } from '../../kit/node-data.js';
import type { ResponseKind } from './response-kinds.js';
import { ThoughtProcessBlock } from './thought-process-block.js';

type AnswerProps = { nodeId: string; kind: ResponseKind; data: ChatResponseData };

/** The text of an answer, in its typed pieces where there are any. */
export function Answer({ nodeId, kind, data }: AnswerProps) {
  const { term } = useCanvasSearch();
  if (!Array.isArray(data.segments) || data.segments.length === 0) {
    return <MarkdownLite text={stripSpeakerPrefix(data.content ?? '')} highlightTerm={term} />;
  }
  return data.segments.map((segment, index) => {
    const { type, content = '' } = segment;
    const { icon: Icon, label, isFolded } = ownValue(kind.segments, type) ?? kind.otherSegments;
    // biome-ignore-start lint/suspicious/noArrayIndexKey: segments are only added at the end
    if (isFolded) return <ThoughtProcessBlock key={index} icon={Icon} content={content} />;
    return (
      <section key={index} className="flex gap-2.5 not-first:mt-2">
        {/* The node itself bears the sign of whose answer it is. */}
        {type !== 'assistantText' && (
          <Icon aria-hidden className="mt-0.5 size-4 shrink-0 text-(--node-hue) opacity-80" />
        )}
        <div className="min-w-0 flex-1">
          {label && <h4 className="text-ink-faint text-xs leading-5">{label}</h4>}
          <GrowingText {...{ nodeId, segment }} read={stripSpeakerPrefix} highlightTerm={term} />
        </div>
      </section>
    );
    // biome-ignore-end lint/suspicious/noArrayIndexKey: see above
  });
}
