/*
 * Binds the general digest scan to the news: its name, its server path and the notice for a
 * failure. `useNewsScan` makes the scan object, and `NewsScanState` draws it.
 */
import { ScanState } from '#lib/digests/scan-state.js';
import { type DigestScan, useDigestScan } from '#lib/digests/use-digest-scan.js';
import type { NewsScanResult } from '#shared/news/news.js';
import { FailedNewsScan } from './failed-news-scan.js';

/** One for all interests at once, wherever it is started. */
export function useNewsScan(onDigest: () => void): DigestScan<NewsScanResult> {
  return useDigestScan({
    name: 'news-scan',
    path: '/api/news',
    elsewhere: 'No news digest was made',
    onDigest,
  });
}

/**
 * Must get the object that the start button uses, or it would show another scan's state.
 */
export function NewsScanState({ newsScan }: { newsScan: DigestScan<NewsScanResult> }) {
  return (
    <ScanState
      digestScan={newsScan}
      title="Lumora is reading the news"
      detail="This takes about a minute. You can leave this screen meanwhile."
      failure={(scan) => <FailedNewsScan scan={scan} onDismiss={newsScan.dismiss} />}
    />
  );
}
