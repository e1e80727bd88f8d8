import { Button } from '#lib/ui/button.js';
import { Notice } from '#lib/ui/notice.js';
import { openView } from '#lib/window/navigation.js';
import type { NewsScanResult } from '#shared/news/news.js';
import { AddSearchKey } from './add-search-key.js';

type FailedScan = Extract<NewsScanResult, { success: false }>;

/** Why there is nothing new, and what the user can do about it. */
export function FailedNewsScan({ scan, onDismiss }: { scan: FailedScan; onDismiss: () => void }) {
  const { reason, note } = scan;
  const isNoFault = reason === 'all-duplicates' || reason === 'empty-synthesis';
  return (
    <Notice tone={isNoFault ? 'info' : 'warning'} action={<WayOut reason={reason} />} onDismiss={onDismiss}>
      <p className="font-medium text-ink" title={reason}>
        Scan didn't produce a digest
      </p>
      {reason === 'no-articles'
        ? 'The web search brought no articles on your interests. A key of a search service makes it reliable.'
        : note}
    </Notice>
  );
}

/** Where what a scan lacks can be set up. */
function WayOut({ reason }: Pick<FailedScan, 'reason'>) {
  if (reason === 'no-interests') {
    return (
      <Button size="small" onClick={() => openView('interests')}>
        Open Interests
      </Button>
    );
  }
  if (reason !== 'no-articles') return null;
  return <AddSearchKey />;
}
