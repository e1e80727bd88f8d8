import { Sun } from 'lucide-react';
import type { ReactNode } from 'react';
import { MarkdownLite } from '../markdown/markdown-lite.js';
import { readLineBreaks } from './format-digest.js';

type Overview = { overview?: string; callouts?: { storyTitle: string; note: string }[] };

type DigestLayoutProps = {
  overview: Overview | null;
  /** The first story, which is the largest. */
  lead: ReactNode;
  /** Leads to the other digests. */
  list?: ReactNode;
  children?: ReactNode;
};

/**
 * A front page: the first story on top, the others below. Beside them stand the assistant's overview and the list of
 * the other digests. On a narrow screen the overview comes after the first story, and the list comes last.
 */
export function DigestLayout({ overview, lead, list, children }: DigestLayoutProps) {
  const hasOverview = Boolean(overview?.overview || overview?.callouts?.length);
  const isSplit = hasOverview || Boolean(list);
  return (
    <div className="@container">
      <div
        className={
          isSplit
            ? 'flex @4xl:grid @4xl:grid-cols-[minmax(0,1fr)_20rem] @4xl:grid-rows-[auto_1fr] flex-col @4xl:gap-x-10 gap-y-8'
            : 'flex flex-col gap-8'
        }
      >
        <div className="min-w-0">{lead}</div>
        {isSplit && (
          <div className="@4xl:row-span-2 @4xl:flex contents @4xl:flex-col @4xl:gap-8">
            {overview && hasOverview && <LumoraOverview overview={overview} />}
            {list && <div className="order-last">{list}</div>}
          </div>
        )}
        <div className="min-w-0">{children}</div>
      </div>
    </div>
  );
}

function LumoraOverview({ overview: { overview = '', callouts = [] } }: { overview: Overview }) {
  return (
    <aside aria-label="Lumora overview" className="border-lumora/60 border-l-2 pl-5">
      <h2 className="mb-2 flex items-center gap-2 font-semibold text-base">
        <Sun aria-hidden className="size-4 text-lumora" /> Lumora overview
      </h2>
      <div className="text-ink-soft">
        <MarkdownLite text={readLineBreaks(overview)} />
      </div>
      {callouts.length > 0 && (
        <>
          <h3 className="mt-4 mb-1 font-medium text-ink-faint text-sm">Particular attention</h3>
          <ul className="flex flex-col gap-3">
            {callouts.map(({ storyTitle, note }) => (
              <li key={`${storyTitle} ${note}`}>
                <strong className="font-medium">{storyTitle}</strong>
                <p className="text-ink-soft text-sm">{note}</p>
              </li>
            ))}
          </ul>
        </>
      )}
    </aside>
  );
}
