import { memo } from 'react';
import { formatInlineMarkdown } from './inline-markdown.js';
import { type MarkdownBlock, readMarkdownBlocks } from './markdown-blocks.js';

const SECTION_LENGTH = 4000;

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

/** While a long answer grows, only its last section is read and drawn again. No block goes across a blank line. */
function splitSections(text: string): string[] {
  const sections: string[] = [];
  let start = 0;
  while (start < text.length) {
    const blankLine = text.indexOf('\n\n', start + SECTION_LENGTH);
    const end = blankLine < 0 ? text.length : blankLine + 2;
    sections.push(text.slice(start, end));
    start = end;
  }
  return sections;
}

const Section = memo(function Section({ text, term }: { text: string; term: string | undefined }) {
  return readMarkdownBlocks(text).map((block, index) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: text only grows at its end
    <Block key={index} block={block} term={term} />
  ));
});

function Block({ block, term }: { block: MarkdownBlock; term: string | undefined }) {
  if ('text' in block) {
    return (
      <p className={block.kind === 'heading' ? 'my-1.5 font-bold' : 'mb-2 whitespace-pre-wrap'}>
        {formatInlineMarkdown(block.text, term)}
      </p>
    );
  }
  const List = block.kind === 'bullets' ? 'ul' : 'ol';
  return (
    <List className={`my-1.5 pl-[18px] ${block.kind === 'bullets' ? 'list-disc' : 'list-decimal'}`}>
      {block.items.map((item, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: text only grows at its end
        <li key={index} className="mb-0.5">
          {formatInlineMarkdown(item, term)}
        </li>
      ))}
    </List>
  );
}
