/*
 * Tells why a scan gave no digest and offers a button where the user can do something about it.
 * `FailedNewsScan` chooses tone and wording from `reason` and `searchProblem`, and `WayOut`
 * chooses the button from the same two and from whether a search key is stored.
 */
import { explainReason } from '#lib/server/explain-failure.js';
import { useAnswer } from '#lib/server/use-answer.js';
import { Button } from '#lib/ui/button.js';
import { Notice } from '#lib/ui/notice.js';
import { openView } from '#lib/window/navigation.js';
import type { ProvidersAnswer } from '#shared/models/provider-health.js';
import type { NewsScanResult } from '#shared/news/news.js';
import { AddSearchKey } from './add-search-key.js';

type FailedScan = Extract<NewsScanResult, { success: false }>;

/** Why there is nothing new, and what the user can do about it. */
export function FailedNewsScan({ scan, onDismiss }: { scan: FailedScan; onDismiss: () => void }) {
  const { reason, note, searchProblem } = scan;
  const providers = useAnswer<ProvidersAnswer>('/api/health/providers').data;
  const hasFoundNothing = reason === 'no-articles' && !searchProblem;
  // Compared with `false` on purpose: until the providers are known the value is undefined, and
  // nobody is told that a key is missing.
  const isKeyless = providers?.optional.tavily?.hasKey === false;
  // A search problem turns even these two reasons into a warning.
  const isNoFault = !searchProblem && (reason === 'all-duplicates' || reason === 'empty-synthesis');
  return (
    <Notice
      tone={isNoFault ? 'info' : 'warning'}
      action={<WayOut scan={scan} isKeyless={isKeyless} />}
      onDismiss={onDismiss}
    >
      <p className="font-medium text-ink" title={reason}>
        Scan didn't produce a digest
      </p>
      {hasFoundNothing ? 'The web search brought no articles on your interests.' : explainReason(note)}
      {hasFoundNothing && isKeyless && ' A key of a search service makes it reliable.'}
    </Notice>
  );
}

/** Where what a scan lacks can be set up. */
function WayOut({ scan: { reason, searchProblem }, isKeyless }: { scan: FailedScan; isKeyless: boolean }) {
  if (reason === 'no-interests') {
    return (
      <Button size="small" onClick={() => openView('interests')}>
        Open Interests
      </Button>
    );
  }
  // Offline, no key helps.
  if ((reason !== 'no-articles' && !searchProblem) || searchProblem === 'unreachable') return null;
  // Reached with `no-articles`, or with a search problem other than `unreachable`. With a key
  // stored, `all-duplicates` plus a search problem gives "Check your search key", while
  // `no-articles` without one gives no button.
  if (isKeyless) return <AddSearchKey />;
  return searchProblem ? <AddSearchKey label="Check your search key" /> : null;
}
