import { MarkdownLite } from '../../lib/markdown/markdown-lite.js';
import { toPlainText } from '../../lib/markdown/plain-text.js';
import { highlightFindMatches } from '../find/highlight-find-matches.js';

type RecordTextProps = { text: string; findTerm: string; currentMatch: number };

/** While the user looks for something, the text stands without its form, so that each place can be marked. */
export function RecordText({ text, findTerm, currentMatch }: RecordTextProps) {
  if (!findTerm) return <MarkdownLite text={text} />;
  return (
    <p className="whitespace-pre-wrap break-words">
      {highlightFindMatches(toPlainText(text), findTerm, currentMatch)}
    </p>
  );
}
