import { useState } from 'react';
import { useErrand } from '../work/use-errand.js';

type ScanResult = { success: boolean };

type Options<Result extends ScanResult> = {
  /** The errand that a scan is. */
  name: string;
  /** Below it lie the routes of the digests. */
  path: string;
  /** The user has waited for it. */
  onDigest?: (result: Exclude<Result, { success: false }>) => void;
};

/** Has a new digest made, which takes a minute and costs money. */
export function useDigestScan<Result extends ScanResult>({ name, path, onDigest }: Options<Result>) {
  const [failedScan, setFailedScan] = useState<Extract<Result, { success: false }> | null>(null);
  const [scanError, setScanError] = useState<string | null>(null);
  const scan = useErrand<Result>(name, {
    path: `${path}/scan`,
    failure: { otherwise: 'Scan failed ({status})' },
    tell: setScanError,
    changes: [`${path}/digests`, `${path}/stories`],
    onDone(result, { isLate }) {
      if (isFailed(result)) setFailedScan(result);
      else if (!isLate) onDigest?.(result as Exclude<Result, { success: false }>);
    },
  });

  /** Forgets what came of the last one. */
  function dismiss(): void {
    setFailedScan(null);
    setScanError(null);
  }

  return {
    scan,
    startScan() {
      dismiss();
      void scan.start();
    },
    /** Why the last scan has made no digest. */
    failedScan,
    /** Why there is no result at all. */
    scanError,
    dismiss,
  };
}

function isFailed<Result extends ScanResult>(result: Result): result is Extract<Result, { success: false }> {
  return !result.success;
}
