import { memo } from 'react';
import { highlightMatches } from './highlight-matches.js';
import { formatInlineMarkdown } from './inline-markdown.js';
import { type MarkdownBlock, readMarkdownBlocks, splitSections } from './markdown-blocks.js';

const LINE_STYLES = {
  heading: 'my-1.5 font-bold',
  paragraph: 'mb-2 whitespace-pre-wrap',
};

type MarkdownLiteProps = { text: string | undefined; highlightTerm?: string };

/**
 * Text as models write it, with lists, headings and inline formatting. On the canvas it can be selected without moving
 * its node and scrolled without moving the view.
 */
export const MarkdownLite = memo(function MarkdownLite({ text, highlightTerm }: MarkdownLiteProps) {
  if (!text) return null;
  return (
    <div className="nodrag nowheel cursor-text select-text break-words">
      {splitSections(text).map((section, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: text only grows at its end
        <Section key={index} text={section} term={highlightTerm} />
      ))}
    </div>
  );
});

/** While a long answer grows, only its last section is read and drawn again. */
const Section = memo(function Section({ text, term }: { text: string; term: string | undefined }) {
  return readMarkdownBlocks(text).map((block, index) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: text only grows at its end
    <Block key={index} block={block} term={term} />
  ));
});

function Block({ block, term }: { block: MarkdownBlock; term: string | undefined }) {
  if ('lines' in block) return <WrittenLines {...block} term={term} />;
  if ('text' in block) {
    return (
      <p className={LINE_STYLES[block.kind]} dir="auto">
        {formatInlineMarkdown(block.text, term)}
      </p>
    );
  }
  const List = block.kind === 'bullets' ? 'ul' : 'ol';
  return (
    <List
      dir="auto"
      start={block.start}
      className={`my-1.5 ps-[18px] ${block.kind === 'bullets' ? 'list-disc' : 'list-decimal'}`}
    >
      {block.items.map((item, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: text only grows at its end
        <li key={index} className="mb-0.5">
          {formatInlineMarkdown(item, term)}
        </li>
      ))}
    </List>
  );
}

type WrittenLinesProps = { kind: 'code' | 'table'; lines: string[]; term: string | undefined };

/** Letters of one width keep columns and indents in line. */
function WrittenLines({ kind, lines, term }: WrittenLinesProps) {
  return (
    <div className="my-2 whitespace-pre-wrap rounded-sm bg-ground px-2 py-1.5 font-mono text-[0.92em] leading-normal [font-variant-ligatures:none]">
      {lines.map((line, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: text only grows at its end
        <p key={index} className="min-h-[1lh]">
          {/* An asterisk in code is no markup. */}
          {kind === 'code' ? highlightMatches(line, term) : formatInlineMarkdown(line, term)}
        </p>
      ))}
    </div>
  );
}
