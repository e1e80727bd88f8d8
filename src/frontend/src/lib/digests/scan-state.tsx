import type { ReactNode } from 'react';
import { ErrandProgress } from '../ui/errand-progress.js';
import { Notice } from '../ui/notice.js';
import type { DigestScan, FailedScan, ScanResult } from './use-digest-scan.js';

type ScanStateProps<Result extends ScanResult> = {
  digestScan: DigestScan<Result>;
  /** What the user is told while the scan runs. */
  title: string;
  detail: string;
  /** Explains a scan that ran but made no digest. */
  failure: (scan: FailedScan<Result>) => ReactNode;
};

/** How far the search for a new digest is, or why it has brought none. */
export function ScanState<Result extends ScanResult>(props: ScanStateProps<Result>) {
  const { digestScan, title, detail, failure } = props;
  const { scan, failedScan, scanError, dismiss } = digestScan;
  return (
    <>
      <ErrandProgress errand={scan} title={title} detail={detail} />
      {failedScan && failure(failedScan)}
      {scanError && (
        <Notice tone="bad" onDismiss={dismiss}>
          {scanError}
        </Notice>
      )}
    </>
  );
}
