/*
 * Puts the searches for main and related keywords into one dialog with two tabs. The settings for
 * finding seeds stand above the tabs and go into both hooks, so a change applies to the next run
 * in either tab. Each tab gets its hook's whole result as its finder and draws from that.
 */
import { useState } from 'react';
import { Dialog } from '#lib/ui/dialog.js';
import { Tabs } from '#lib/ui/tabs.js';
import { PrimaryKeywordFinder } from './primary-keyword-finder.js';
import { RelatedKeywordFinder } from './related-keyword-finder.js';
import { SeedSettingsFields } from './seed-settings-fields.js';
import { usePrimaryKeyword } from './use-primary-keyword.js';
import { type SeedSettings, useRelatedKeywords } from './use-related-keywords.js';

/** Keeps what was found while it is closed, so it stands for as long as the piece is open. */
export function KeywordFinder({ isOpen, onClose }: { isOpen: boolean; onClose: () => void }) {
  const [settings, setSettings] = useState<SeedSettings>({ seedCount: 5, filterBrandNames: true });
  const [tab, setTab] = useState('primary');
  // Both hooks run here and not inside the tabs, so that their answers and typed input do not hang
  // on which tab is showing.
  const primary = usePrimaryKeyword(settings);
  const related = useRelatedKeywords(settings);
  return (
    <Dialog
      isOpen={isOpen}
      width="large"
      title="Find keywords"
      description="What people search for, with the figures of the Semrush service. It needs your own key, under API Providers."
      onClose={onClose}
    >
      <div className="flex flex-col gap-4 pb-6">
        <SeedSettingsFields settings={settings} onChange={setSettings} />
        <Tabs
          label="Keywords to find"
          current={tab}
          onChange={setTab}
          tabs={[
            { id: 'primary', label: 'Main keyword', content: <PrimaryKeywordFinder finder={primary} /> },
            { id: 'related', label: 'Related keywords', content: <RelatedKeywordFinder finder={related} /> },
          ]}
        />
      </div>
    </Dialog>
  );
}
