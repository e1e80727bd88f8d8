import { memo } from 'react';
import { formatInlineMarkdown } from './inline-markdown.js';
import { type MarkdownBlock, readMarkdownBlocks, splitSections } from './markdown-blocks.js';
import { WrittenCode } from './written-code.js';
import { WrittenTable } from './written-table.js';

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
  if ('lines' in block) {
    const Written = block.kind === 'code' ? WrittenCode : WrittenTable;
    return <Written lines={block.lines} term={term} />;
  }
  if (block.kind === 'rule') return <hr className="my-3 border-line" />;
  if (block.kind === 'quote') {
    return (
      <blockquote className="mb-2 border-line-strong border-s-2 ps-3 text-ink-soft" dir="auto">
        {block.quoted.map((line, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: text only grows at its end
          <p key={index} className="min-h-2 whitespace-pre-wrap">
            {formatInlineMarkdown(line, term)}
          </p>
        ))}
      </blockquote>
    );
  }
  if ('text' in block) {
    return (
      <p className={LINE_STYLES[block.kind]} dir="auto">
        {formatInlineMarkdown(block.text, term)}
      </p>
    );
  }
  const items = block.items.map((item, index) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: text only grows at its end
    <li key={index} className="mb-0.5">
      {formatInlineMarkdown(item, term)}
    </li>
  ));
  if (block.kind === 'bullets') {
    return (
      <ul dir="auto" className="my-1.5 list-disc ps-[18px]">
        {items}
      </ul>
    );
  }
  const { length } = String(block.first + items.length - 1);
  return (
    <ol
      dir="auto"
      start={block.first}
      // The numbers stand in the indent, and a node would cut off what does not fit.
      style={length > 1 ? { paddingInlineStart: `${length + 1.5}ch` } : undefined}
      className="my-1.5 list-decimal ps-[18px]"
    >
      {items}
    </ol>
  );
}
