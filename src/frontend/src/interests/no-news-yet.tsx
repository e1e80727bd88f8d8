import { useState } from 'react';
import { useDigestScan } from '#lib/digests/use-digest-scan.js';
import { Button } from '#lib/ui/button.js';
import { JobProgress } from '#lib/ui/job-progress.js';
import { Notice } from '#lib/ui/notice.js';
import type { NewsScanResult } from '#shared/news/news.js';
import { FailedNewsScan } from '../news/failed-news-scan.js';

/** In place of the news on an interest. Their scan is the one of the News screen, for all interests at once. */
export function NoNewsYet() {
  const [isScanned, setIsScanned] = useState(false);
  const { scan, startScan, failedScan, scanError, dismiss } = useDigestScan<NewsScanResult>({
    name: 'news-scan',
    path: '/api/news',
    onDigest: () => setIsScanned(true),
  });
  return (
    <div className="flex flex-col items-start gap-3 py-3 [&>*]:max-w-full">
      <p role="status" className="text-ink-faint">
        {isScanned
          ? 'There is news today, but none on this.'
          : 'Nothing yet. The next update of your news looks for it, too.'}
      </p>
      {failedScan && <FailedNewsScan scan={failedScan} onDismiss={dismiss} />}
      {scanError && (
        <Notice tone="bad" onDismiss={dismiss}>
          {scanError}
        </Notice>
      )}
      {scan.isRunning ? (
        <div className="w-full">
          <JobProgress
            title="Lumora is reading the news"
            detail="This takes about a minute. You can leave this screen meanwhile."
            isStopping={scan.isStopping}
            onStop={() => void scan.stop()}
          />
        </div>
      ) : (
        <Button size="small" title="Run a fresh news scan now" onClick={startScan}>
          Scan now
        </Button>
      )}
    </div>
  );
}
