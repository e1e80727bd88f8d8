import { memo } from 'react';
import { highlightMatches } from './highlight-matches.js';
import { formatInlineMarkdown } from './inline-markdown.js';
import { type MarkdownBlock, readMarkdownBlocks, splitSections } from './markdown-blocks.js';

const PARAGRAPH = 'mb-2 whitespace-pre-wrap';
/** Letters of one width keep columns and indents in line. */
const FIXED_WIDTH = `${PARAGRAPH} font-mono text-[0.92em] leading-tight [font-variant-ligatures:none]`;
const LINE_STYLES = {
  heading: 'my-1.5 font-bold',
  paragraph: PARAGRAPH,
  tableRow: FIXED_WIDTH,
  codeLine: FIXED_WIDTH,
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
  if ('text' in block) {
    const { kind, text } = block;
    return (
      <p className={LINE_STYLES[kind]} dir={LINE_STYLES[kind] === FIXED_WIDTH ? undefined : 'auto'}>
        {/* An asterisk in code is no markup. */}
        {kind === 'codeLine' ? highlightMatches(text, term) : formatInlineMarkdown(text, term)}
      </p>
    );
  }
  const List = block.kind === 'bullets' ? 'ul' : 'ol';
  return (
    <List
      dir="auto"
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
