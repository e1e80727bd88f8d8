import { classNames } from '../ui/class-names.js';
import { CopyButton } from '../ui/copy-button.js';
import { highlightMatches } from './highlight-matches.js';
import { FENCE } from './markdown-blocks.js';

/** Code with the lines that enclose it. Letters of one width keep its indents in line. */
export function WrittenCode({ lines, term }: { lines: string[]; term: string | undefined }) {
  const isClosed = lines.length > 1 && lines.at(-1)!.trim() === '```';
  return (
    <div className="group/code relative my-2 whitespace-pre-wrap rounded-md border border-line bg-ground px-2 py-1.5 font-mono text-[0.92em] leading-normal [font-variant-ligatures:none]">
      {isClosed && (
        <div className="absolute top-1 right-1 font-sans opacity-0 focus-within:opacity-100 group-hover/code:opacity-100">
          <CopyButton text={lines.slice(1, -1).join('\n')} />
        </div>
      )}
      {lines.map((line, index) => (
        <div
          // biome-ignore lint/suspicious/noArrayIndexKey: text only grows at its end
          key={index}
          data-written="code"
          className={classNames(
            !FENCE.test(line) && 'min-h-[1lh]',
            FENCE.test(line) && 'text-[0.7em] text-ink-faint',
            // A fence without the name of a language has nothing to show.
            line.trim() === '```' && 'h-0',
          )}
        >
          {FENCE.test(line) ? (
            <Fence line={line} />
          ) : (
            // An asterisk in code is no markup.
            highlightMatches(line, term)
          )}
        </div>
      ))}
    </div>
  );
}

/** A line that begins or ends code. It shows the language only; its backticks are there for whoever copies the text. */
function Fence({ line }: { line: string }) {
  const language = line.replace(/^\s*`+/, '');
  return (
    <>
      <span className="text-[0px]">{line.slice(0, line.length - language.length)}</span>
      {language}
    </>
  );
}
