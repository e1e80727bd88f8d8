import { useEffect } from 'react';
import { sendJson } from '../api.js';
import { failWith } from '../explain-failure.js';
import { reloadAnswers } from '../use-answer.js';
import { createWorkList } from '../work-list.js';

type ScanResult = { success: boolean };

type DigestScans<Result extends ScanResult> = ReturnType<typeof createDigestScans<Result>>;

/**
 * Has new digests made by the routes below `path`. That takes a minute and costs money, so it belongs to no screen: who
 * comes back meanwhile finds the scan running and cannot start a second one.
 */
export function createDigestScans<Result extends ScanResult>(path: string) {
  const scans = createWorkList<Result>();
  let isScanning = false;

  const requestScan = () =>
    sendJson<Result>('POST', `${path}/scan`).catch(failWith({ otherwise: 'Scan failed ({status})' }));

  return {
    useWork: scans.useWork,
    /** Gives the result, or null when there is none. */
    async scan(): Promise<Result | null> {
      if (isScanning) return null;
      isScanning = true;
      const work = await scans.start([{ name: path, run: requestScan }]);
      isScanning = false;
      await reloadAnswers(`${path}/digests`);
      return work?.results[0] ?? null;
    },
    /** Forgets what came of the last one. */
    dismiss(): void {
      if (!isScanning) scans.forget();
    },
  };
}

export function useDigestScan<Result extends ScanResult>(scans: DigestScans<Result>) {
  const work = scans.useWork();
  // What the user has read once may no longer hold when they come back.
  useEffect(() => scans.dismiss, [scans]);
  return {
    isScanning: work?.isRunning ?? false,
    /** Why the last scan has made no digest. */
    failedScan: work?.results.find(isFailed) ?? null,
    /** Why there is no result at all. */
    scanError: work?.failures[0]?.reason ?? null,
  };
}

function isFailed<Result extends ScanResult>(result: Result): result is Extract<Result, { success: false }> {
  return !result.success;
}
