import { useState } from 'react';
import { useErrand } from '../work/use-errand.js';

export type ScanResult = { success: boolean };

/** What comes of a scan that has made no digest. */
export type FailedScan<Result extends ScanResult> = Extract<Result, { success: false }>;
export type DigestScan<Result extends ScanResult> = ReturnType<typeof useDigestScan<Result>>;

type Options<Result extends ScanResult> = {
  /** The errand as which the server runs a scan. */
  name: string;
  /** What the routes of these digests begin with, such as "/api/news". */
  path: string;
  /** Says for those who have left the screen what has failed. */
  elsewhere: string;
  /** Gets a new digest for which the user has waited. */
  onDigest?: (result: Exclude<Result, { success: false }>) => void;
};

/** Has a new digest made, which takes a minute and costs money. */
export function useDigestScan<Result extends ScanResult>({
  name,
  path,
  elsewhere,
  onDigest,
}: Options<Result>) {
  const [failedScan, setFailedScan] = useState<FailedScan<Result> | null>(null);
  const [scanError, setScanError] = useState<string | null>(null);
  const scan = useErrand<Result>(name, {
    path: `${path}/scan`,
    failure: { otherwise: 'Scan failed ({status})', elsewhere },
    tell: setScanError,
    changes: [`${path}/digests`, `${path}/stories`],
    onDone(result, { isLate }) {
      if (isFailed(result)) setFailedScan(result);
      else if (!isLate) onDigest?.(result as Exclude<Result, { success: false }>);
    },
  });

  /** Forgets why the last scan has failed. */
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
    /** The answer of the last scan, where it ran but made no digest. */
    failedScan,
    /** Why the last scan gave no answer at all. */
    scanError,
    dismiss,
  };
}

function isFailed<Result extends ScanResult>(result: Result): result is FailedScan<Result> {
  return !result.success;
}
