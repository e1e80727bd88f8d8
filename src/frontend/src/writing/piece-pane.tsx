/*
 * Builds the tabs beside the draft from the open piece. Blogs get keywords and other types get
 * quotes, and the results tab exists only once there are results. The caller holds the chosen tab,
 * while the state of the research is held here, above the tabs that come and go.
 */
import { Folded } from '#lib/ui/folded.js';
import { Tabs } from '#lib/ui/tabs.js';
import { BriefPanel } from './brief/brief-panel.js';
import { KeywordsPanel } from './keywords/keywords-panel.js';
import { ResultPanels } from './panels/result-panels.js';
import { QuotationsPanel } from './quotations/quotations-panel.js';
import { ResearchPanel } from './sources/research-panel.js';
import { SitemapField } from './sources/sitemap-field.js';
import { SourcesPanel } from './sources/sources-panel.js';
import { useResearch } from './sources/use-research.js';
import { usePiece } from './state/use-writing.js';
import type { Steps } from './steps/use-steps.js';

/**
 * Every id a tab can have. No piece offers them all, since 'keywords' and 'quotes' exclude each
 * other.
 */
export type PieceTab = 'brief' | 'sources' | 'keywords' | 'quotes' | 'results';

type PiecePaneProps = { tab: PieceTab; onTab: (tab: PieceTab) => void; steps: Steps };

/** What belongs to the text: what it is made from, and what the models have found in it. */
export function PiecePane({ tab, onTab, steps }: PiecePaneProps) {
  const { writingType, sources, quotationsList, refinerHistory, factCheckOutput, finalizeOutput } =
    usePiece();
  // Stays while another tab is looked at.
  const research = useResearch();
  // An empty history does not count as a result, and neither do outputs that are null. PieceEditor
  // picks its first tab by the same condition.
  const hasResults = refinerHistory.length > 0 || factCheckOutput !== null || finalizeOutput !== null;
  const tabs = [
    { id: 'brief', label: 'Brief', content: <BriefPanel /> },
    {
      id: 'sources',
      label: 'Sources',
      count: sources.length,
      content: (
        <div className="flex flex-col gap-8">
          <SourcesPanel />
          <ResearchPanel research={research} />
          <Folded label="Links to your own site">
            <SitemapField />
          </Folded>
        </div>
      ),
    },
    writingType === 'blog'
      ? { id: 'keywords', label: 'Keywords', content: <KeywordsPanel /> }
      : { id: 'quotes', label: 'Quotes', count: quotationsList.length, content: <QuotationsPanel /> },
    ...(hasResults ? [{ id: 'results', label: 'Results', content: <ResultPanels steps={steps} /> }] : []),
  ];
  // The chosen tab may not be on offer, as with 'quotes' once the type is 'blog'. The brief is
  // shown then, but `onTab` is not called, so the choice takes effect again as soon as its tab
  // exists. The cast holds because each id above is in PieceTab; a new tab has to be added there
  // as well.
  return (
    <aside
      aria-label="Brief and results"
      className="@container h-full overflow-y-auto bg-panel px-4 pt-2 pb-8"
    >
      <Tabs
        label="Brief and results"
        tabs={tabs}
        current={tabs.some(({ id }) => id === tab) ? tab : 'brief'}
        onChange={(id) => onTab(id as PieceTab)}
      />
    </aside>
  );
}
