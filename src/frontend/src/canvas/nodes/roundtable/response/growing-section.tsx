import type { RoundtableResult } from '#shared/graph/roundtable-run.js';
import { InlineSpinner } from '../../kit/inline-spinner.js';
import { PROVIDER_LOOK } from '../../kit/provider-look.js';
import { GrowingWords } from './growing-words.js';
import { participantOf } from './roundtable-data.js';

/** An answer that is being written. */
export function GrowingSection({ nodeId, result }: { nodeId: string; result: RoundtableResult }) {
  const { label, icon: Icon, accent } = PROVIDER_LOOK[participantOf(result)];
  const { provider = '', text = '' } = result;
  return (
    <section className="flex flex-col gap-1.5 py-3 first:pt-0 last:pb-0">
      <header className="flex items-center gap-2">
        <Icon aria-hidden color={accent} className="size-4" />
        <h5 className="flex-1 font-medium">{label} Response:</h5>
        <InlineSpinner />
      </header>
      <GrowingWords nodeId={nodeId} speaker={provider} saved={text} />
    </section>
  );
}
