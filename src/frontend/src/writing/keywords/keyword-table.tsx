import type { ReactNode } from 'react';

/** The frame of both tables. The first column takes the free width, the rows come from the caller. */
export function KeywordTable({ label, children }: { label: string; children: ReactNode }) {
  return (
    <div className="overflow-x-auto rounded-lg border border-line">
      <table aria-label={label} className="w-full table-fixed text-sm">
        <thead className="bg-panel text-left text-ink-faint text-xs">
          <tr className="[&>th]:px-3 [&>th]:py-2 [&>th]:font-medium">
            <th>Phrase</th>
            <th className="w-24 text-right" title="How often it is searched for in a month">
              Searches
            </th>
            <th className="w-18 text-right" title="What advertisers pay for a click, in US dollars">
              Ad price
            </th>
            <th className="w-32">Competition</th>
            <th className="w-36">
              <span className="sr-only">Use it</span>
            </th>
          </tr>
        </thead>
        <tbody className="divide-y divide-line [&_td]:px-3 [&_td]:py-2">{children}</tbody>
      </table>
    </div>
  );
}

/** The figures of a phrase, the same in both tables. */
export function FigureCells({ volume, cpc }: { volume: number; cpc: number }) {
  return (
    <>
      <td className="text-right tabular-nums">{volume.toLocaleString()}</td>
      <td className="text-right tabular-nums">{cpc.toFixed(2)}</td>
    </>
  );
}
