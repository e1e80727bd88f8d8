import { formatInlineMarkdown } from './inline-markdown.js';

/** Lines between cells stand in places of their own. */
const CELLS = /(?<!\\)(\|)/;
/** What separates the cells, and the head from the body. */
const RULE = /^\s*(?:\||:?-+:?)\s*$/;

/** A table as it is written, with its columns in line. */
export function WrittenTable({ lines, term }: { lines: string[]; term: string | undefined }) {
  return (
    <div className="my-2 overflow-x-auto">
      <div className="table rounded-sm bg-ground px-1 py-1.5">
        {lines.map((line, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: text only grows at its end
          <div key={index} className="table-row">
            {line.split(CELLS).map((cell, column) => (
              <span
                // biome-ignore lint/suspicious/noArrayIndexKey: see above
                key={column}
                className={`table-cell px-1 empty:px-0 ${RULE.test(cell) ? 'text-line-strong' : 'py-0.5'}`}
              >
                {formatInlineMarkdown(cell, term)}
              </span>
            ))}
          </div>
        ))}
      </div>
    </div>
  );
}
