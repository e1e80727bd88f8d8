import { classNames } from '../ui/class-names.js';
import { formatInlineMarkdown } from './inline-markdown.js';

type WrittenTableProps = { lines: string[]; term: string | undefined };

const PIPE = /(?<!\\)\|/;
const RULE = /^\s*:?-+:?\s*$/;
/** Hides the signs of a table: lines are drawn in their place, but whoever copies the text gets them. */
const UNSEEN = 'text-[0px] leading-[0]';

/** A table as it is written, with lines in the place of the signs that stand for them. */
export function WrittenTable({ lines, term }: WrittenTableProps) {
  return (
    // Its columns run as its first words do, and each cell in its own direction.
    <div dir="auto" className="my-2 overflow-x-auto">
      <div className="table wrap-break-word border-collapse">
        {lines.map((line, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: text only grows at its end
          <Row key={index} cells={line.split(PIPE)} isHead={index === 0 && lines.length > 1} term={term} />
        ))}
      </div>
    </div>
  );
}

type RowProps = { cells: string[]; isHead: boolean; term: string | undefined };

function Row({ cells: [lead = '', ...cells], isHead, term }: RowProps) {
  const hasEnd = cells.length > 1 && !cells.at(-1)!.trim();
  const end = hasEnd ? `|${cells.pop()}` : '';
  const isRule = cells.every((cell) => RULE.test(cell));
  return (
    <div data-written="table" className={classNames('table-row', isHead && 'font-semibold')}>
      {cells.map((cell, column) => {
        const words = isRule ? '' : cell.trim();
        const [before, after] = words ? cell.split(words) : [cell, ''];
        return (
          <span
            // biome-ignore lint/suspicious/noArrayIndexKey: text only grows at its end
            key={column}
            className={classNames(
              '[unicode-bidi:plaintext] table-cell border border-line-strong',
              isRule ? UNSEEN : 'px-2 py-1',
            )}
          >
            <span data-sign className={UNSEEN}>{`${column === 0 ? lead : ''}|${before}`}</span>
            {formatInlineMarkdown(words, term)}
            <span data-sign className={UNSEEN}>
              {after + (column === cells.length - 1 ? end : '')}
            </span>
          </span>
        );
      })}
    </div>
  );
}
