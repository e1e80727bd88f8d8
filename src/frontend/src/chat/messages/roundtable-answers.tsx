import { MarkdownLite } from '#lib/markdown/markdown-lite.js';
import { nameModel } from '#lib/words/model-names.js';
import type { RoundtableResult } from '#shared/graph/roundtable-run.js';
import { Fold } from '../../canvas/nodes/kit/fold.js';
import { PROVIDER_LOOK } from '../../canvas/nodes/kit/provider-look.js';
import { answerOf, participantOf } from '../../canvas/nodes/roundtable/response/roundtable-data.js';

/** What each model said, below what that comes to. */
export function RoundtableAnswers({ results }: { results: RoundtableResult[] }) {
  return (
    <section aria-label="Roundtable" className="mt-2 flex flex-col gap-1.5 border-line border-t pt-2 text-sm">
      {results.map((result, index) => {
        const { label, icon: Icon, accent } = PROVIDER_LOOK[participantOf(result)];
        return (
          <Fold
            // biome-ignore lint/suspicious/noArrayIndexKey: answers are only added at the end
            key={index}
            title={() => (
              <span className="flex items-center gap-1.5 text-ink-soft">
                <Icon aria-hidden color={accent} className="size-3.5" />
                {result.model ? nameModel(result.model) : label}
              </span>
            )}
          >
            <MarkdownLite text={answerOf(result) || result.error || '(no text)'} />
          </Fold>
        );
      })}
    </section>
  );
}
