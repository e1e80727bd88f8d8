/*
 * Shows what the open piece is made from as tabs: the brief, the sources, and keywords or quotes.
 * It holds the chosen tab itself, so no caller can switch it, and keeps the state of the research
 * above the tabs.
 */
import { useState } from 'react';
import { Tabs } from '../lib/ui/tabs.js';
import { BriefPanel } from './brief/brief-panel.js';
import { KeywordsPanel } from './keywords/keywords-panel.js';
import { QuotationsPanel } from './quotations/quotations-panel.js';
import { ResearchPanel } from './sources/research-panel.js';
import { SitemapField } from './sources/sitemap-field.js';
import { SourcesPanel } from './sources/sources-panel.js';
import { useResearch } from './sources/use-research.js';
import { usePiece } from './state/use-writing.js';

/** What the steps work from: the brief, the facts, and the words to be found by. */
export function PieceSettings() {
  const { writingType, sources, quotationsList } = usePiece();
  // Begins at the brief again whenever the component is mounted anew.
  const [tab, setTab] = useState('brief');
  // Stays while another tab is looked at.
  const research = useResearch();
  // The third tab depends on the type: 'blog' gets keywords without a count, every other type gets
  // quotes with the length of their list. The counts are read from the piece, not from the panels,
  // so they are right for tabs not yet opened.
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
          <SitemapField />
        </div>
      ),
    },
    writingType === 'blog'
      ? { id: 'keywords', label: 'Keywords', content: <KeywordsPanel /> }
      : { id: 'quotes', label: 'Quotes', count: quotationsList.length, content: <QuotationsPanel /> },
  ];
  return (
    <aside aria-label="Settings of the piece" className="h-full overflow-y-auto bg-panel px-4 pt-2 pb-8">
      <Tabs label="Settings of the piece" tabs={tabs} current={tab} onChange={setTab} />
    </aside>
  );
}
