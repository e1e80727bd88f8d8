import { MarkdownLite } from '../../markdown/markdown-lite.js';
import { SAMPLE_ANSWER } from './sample-answer.js';

/** What models write, as wide as a screen and as narrow as a node. */
export function AnswerPart() {
  return (
    <div className="flex h-full gap-8 overflow-y-auto p-6">
      <div className="max-w-2xl">
        <MarkdownLite text={SAMPLE_ANSWER} />
      </div>
      <div className="w-80 shrink-0">
        <MarkdownLite text={SAMPLE_ANSWER} highlightTerm="tide" />
      </div>
    </div>
  );
}
