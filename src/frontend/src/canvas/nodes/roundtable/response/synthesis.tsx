import { useState } from 'react';
import { MarkdownLite } from '#lib/markdown/markdown-lite.js';
import { useCanvasSearch } from '../../../find/canvas-search.js';
import { Fold } from '../../kit/fold.js';
import { NodeButton } from '../../kit/node-button.js';
import type { RoundtableResponseData } from './roundtable-data.js';
import { splitSynthesisPasses } from './synthesis-passes.js';
import { ThreadToolCall } from './thread-tool-call.js';

/** A longer synthesis can be closed down to its first lines. */
const LONGEST_OPEN_SYNTHESIS = 600;

/** What the answers come to, taken together. */
export function Synthesis({ data }: { data: RoundtableResponseData }) {
  const { term } = useCanvasSearch();
  const [isOpen, setIsOpen] = useState(true);
  const { content = '', synthesisToolCalls = [] } = data;
  const { header, passes } = splitSynthesisPasses(content);
  if (passes.length > 0) {
    return (
      <>
        <MarkdownLite text={header} highlightTerm={term} />
        {passes.map(({ title, text }) => (
          <section key={title} className="my-1.5">
            <Fold isOpenAtFirst={title !== 'Self-critique'} title={() => <strong>{title}</strong>}>
              <MarkdownLite text={text} highlightTerm={term} />
            </Fold>
          </section>
        ))}
      </>
    );
  }
  const isLong = content.length > LONGEST_OPEN_SYNTHESIS;
  return (
    <>
      <div className={isLong && !isOpen ? 'max-h-30 overflow-hidden' : undefined}>
        <MarkdownLite text={content} highlightTerm={term} />
      </div>
      {isLong && (
        <NodeButton look="quiet" aria-expanded={isOpen} onClick={() => setIsOpen(!isOpen)}>
          {isOpen ? 'Show less' : 'Show more'}
        </NodeButton>
      )}
      {synthesisToolCalls.length > 0 && (
        <section className="mt-2 flex flex-col gap-1 border-line-strong border-t border-dashed pt-2">
          <h4 className="text-ink-faint text-xs uppercase tracking-wide">
            Lumora tool calls ({synthesisToolCalls.length})
          </h4>
          {synthesisToolCalls.map((call, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: calls are replaced as a whole
            <ThreadToolCall key={index} call={call} />
          ))}
        </section>
      )}
    </>
  );
}
