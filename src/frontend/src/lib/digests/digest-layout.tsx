import { Sun } from 'lucide-react';
import type { ReactNode } from 'react';
import { MarkdownLite } from '../markdown/markdown-lite.js';
import { readLineBreaks } from './format-digest.js';

type Overview = { overview?: string; callouts?: { storyTitle: string; note: string }[] };

/** The parts of a digest, with what the assistant says of them beside or, where there is no room, above. */
export function DigestLayout({ overview, children }: { overview: Overview | null; children: ReactNode }) {
  const hasOverview = Boolean(overview?.overview || overview?.callouts?.length);
  const parts = <div className="flex min-w-0 flex-col gap-4">{children}</div>;
  if (!overview || !hasOverview) return parts;
  return (
    <div className="@container">
      <div className="flex @4xl:grid @4xl:grid-cols-[minmax(0,1fr)_20rem] flex-col-reverse @4xl:items-start gap-6">
        {parts}
        <LumoraOverview overview={overview} />
      </div>
    </div>
  );
}

function LumoraOverview({ overview: { overview = '', callouts = [] } }: { overview: Overview }) {
  return (
    <aside
      aria-label="Lumora overview"
      className="@4xl:sticky @4xl:top-6 @4xl:max-h-[calc(100vh-8rem)] overflow-y-auto rounded-lg border border-lumora/30 bg-panel p-5"
    >
      <h2 className="mb-2 flex items-center gap-2 font-semibold text-base">
        <Sun aria-hidden className="size-4 text-lumora" /> Lumora overview
      </h2>
      <div className="text-ink-soft text-sm">
        <MarkdownLite text={readLineBreaks(overview)} />
      </div>
      {callouts.length > 0 && (
        <>
          <h3 className="mt-4 mb-2 font-medium text-ink-faint text-xs uppercase tracking-wide">
            Particular attention
          </h3>
          <ul className="flex flex-col gap-2">
            {callouts.map(({ storyTitle, note }) => (
              <li
                key={`${storyTitle} ${note}`}
                className="rounded-md border border-line bg-ground px-3 py-2 text-sm"
              >
                <strong className="font-semibold">{storyTitle}</strong>
                <p className="mt-0.5 text-ink-soft">{note}</p>
              </li>
            ))}
          </ul>
        </>
      )}
    </aside>
  );
}
