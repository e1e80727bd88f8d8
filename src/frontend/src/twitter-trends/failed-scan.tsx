import { Notice } from '#lib/ui/notice.js';
import type { ReadDiagnostic, TrendScanResult } from '#shared/news/twitter-trends.js';

type FailedTrendScan = Extract<TrendScanResult, { success: false }>;

/** Why a scan has brought nothing, with what each question to X has returned. */
export function FailedScan({ scan, onDismiss }: { scan: FailedTrendScan; onDismiss: () => void }) {
  const { note, feedDiagnostic, perInterestDiagnostics = [] } = scan;
  return (
    <Notice tone="warning" onDismiss={onDismiss}>
      {note}
      {(feedDiagnostic || perInterestDiagnostics.length > 0) && (
        <ul aria-label="What each source returned" className="mt-2 flex flex-col gap-0.5 text-xs">
          {feedDiagnostic && <li>Your feed: {describeRead(feedDiagnostic)}</li>}
          {perInterestDiagnostics.map((read) => (
            <li key={read.query} title={read.query}>
              {read.interest}: {describeRead(read)}
            </li>
          ))}
        </ul>
      )}
    </Notice>
  );
}

function describeRead({ returned, filteredOut, selected, error, status }: ReadDiagnostic): string {
  if (error) return `failed${status ? ` (${status})` : ''}: ${error}`;
  return `${returned} returned, ${filteredOut} filtered out, ${selected} selected`;
}
