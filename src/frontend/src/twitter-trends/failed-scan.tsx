/*
 * Explains a failed scan in a notice: the general reason first, then one line for the feed and one
 * for each interest that was asked about. `describeRead` words these lines and is given the
 * general reason, so as not to say it again.
 */
import { explainReason } from '#lib/server/explain-failure.js';
import { Notice } from '#lib/ui/notice.js';
import type { ReadDiagnostic, TrendScanResult } from '#shared/news/twitter-trends.js';

/**
 * Narrowed to the failed results, so that their fields can be read without checking `success`
 * again.
 */
type FailedTrendScan = Extract<TrendScanResult, { success: false }>;

/** Why a scan has brought nothing, with what each question to X has returned. */
export function FailedScan({ scan, onDismiss }: { scan: FailedTrendScan; onDismiss: () => void }) {
  const { note, feedDiagnostic, perInterestDiagnostics = [] } = scan;
  const head = explainReason(note);
  return (
    <Notice tone="warning" onDismiss={onDismiss}>
      {head}
      {(feedDiagnostic || perInterestDiagnostics.length > 0) && (
        <ul aria-label="What each source returned" className="mt-2 flex flex-col gap-0.5 text-xs">
          {feedDiagnostic && <li>Your feed: {describeRead(feedDiagnostic, head)}</li>}
          {perInterestDiagnostics.map((read) => (
            <li key={read.query} title={read.query}>
              {read.interest}: {describeRead(read, head)}
            </li>
          ))}
        </ul>
      )}
    </Notice>
  );
}

/** `head` was told above. */
function describeRead({ returned, filteredOut, selected, error, status }: ReadDiagnostic, head: string) {
  // An error takes the place of the counts. With status 429 and a reason of its own a line reads
  // 'failed (429): ' and that reason; if the reason equals `head`, it ends after 'failed (429)'.
  if (error) {
    const reason = explainReason(error);
    return `failed${status ? ` (${status})` : ''}${reason === head ? '' : `: ${reason}`}`;
  }
  return `${returned} returned, ${filteredOut} filtered out, ${selected} selected`;
}
