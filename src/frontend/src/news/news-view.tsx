import { SlidersHorizontal } from 'lucide-react';
import { useState } from 'react';
import type { NewsDigestList as DigestListAnswer, NewsScanResult } from '../../../shared/news.js';
import { countOf, formatDigestDate } from '../lib/digests/format-digest.js';
import { useDigestScan } from '../lib/digests/use-digest-scan.js';
import { explainFailure } from '../lib/explain-failure.js';
import { openView } from '../lib/navigation.js';
import { Button } from '../lib/ui/button.js';
import { Notice } from '../lib/ui/notice.js';
import { RefreshButton } from '../lib/ui/refresh-button.js';
import { Screen } from '../lib/ui/screen.js';
import { StopButton } from '../lib/ui/stop-button.js';
import { reloadAnswers, useAnswer } from '../lib/use-answer.js';
import { OPTIONAL_SERVICES } from '../providers/optional-services.js';
import { NewsDigestDetail } from './news-digest-detail.js';
import { NewsDigestList } from './news-digest-list.js';
import { NewsSettingsDialog } from './settings/news-settings-dialog.js';
import { useOpenDigest } from './use-open-digest.js';

/** The news on the user's interests, day by day. */
export function NewsView() {
  const { data, error, isLoading } = useAnswer<DigestListAnswer>('/api/news/digests', {
    failure: 'Failed to load digests ({status})',
  });
  const [openError, setOpenError] = useState<string | null>(null);
  const { digest, nextDate, open, close } = useOpenDigest();
  const { scan, startScan, failedScan, scanError, dismiss } = useDigestScan<NewsScanResult>({
    name: 'news-scan',
    path: '/api/news',
    onDigest: ({ digest }) => void openDigest(digest.date),
  });
  const [isSettingUp, setIsSettingUp] = useState(false);

  const openDigest = (date: string) => {
    if (scanError) dismiss();
    setOpenError(null);
    return open(date).catch((error) =>
      setOpenError(explainFailure(error, 'Failed to load digest ({status})')),
    );
  };

  const scanNow = () => {
    setOpenError(null);
    startScan();
  };

  const reload = () => reloadAnswers('/api/news/digests');

  const changeError = openError ?? scanError;
  const dismissError = () => {
    setOpenError(null);
    if (scanError) dismiss();
  };

  const notices = (
    <>
      {failedScan && (
        <Notice tone="warning" action={<WayOut reason={failedScan.reason} />} onDismiss={dismiss}>
          <p className="font-medium text-ink" title={failedScan.reason}>
            Scan didn't produce a digest
          </p>
          {failedScan.reason === 'no-articles'
            ? 'The web search brought no articles on your interests. A key of a search service makes it reliable.'
            : failedScan.note}
        </Notice>
      )}
      {changeError && (
        <Notice tone="bad" onDismiss={dismissError}>
          {changeError}
        </Notice>
      )}
      {!changeError && error && (
        <Notice tone="bad" action={<RefreshButton label="Try again" onClick={reload} />}>
          {error}
        </Notice>
      )}
    </>
  );

  if (digest) {
    const raw = digest.rawArticlesCount > 0 && ` from ${digest.rawArticlesCount} raw articles`;
    return (
      <Screen
        // Another digest is read from its beginning.
        key={digest.date}
        title={formatDigestDate(nextDate ?? digest.date)}
        description={
          !nextDate && (
            <>
              {countOf(digest.stories?.length ?? 0, 'story', 'stories')}
              {raw}
            </>
          )
        }
        onBack={close}
        backLabel="Back to digest list"
        isWide
      >
        {notices}
        <NewsDigestDetail digest={digest} isLoading={nextDate !== null} />
      </Screen>
    );
  }

  const isEmpty = data?.digests.length === 0;
  const scanButton = (
    <>
      <StopButton errand={scan} size="normal" />
      <Button look="primary" title="Run a fresh news scan now" isBusy={scan.isRunning} onClick={scanNow}>
        {scan.isRunning ? 'Scanning…' : 'Scan now'}
      </Button>
    </>
  );

  return (
    <Screen
      title="News"
      description="Personal news digests curated against your interests."
      actions={
        <>
          <Button
            title="Edit the directive — your free-text guidance for how Lumora should curate your news"
            aria-pressed={isSettingUp}
            onClick={() => setIsSettingUp(true)}
          >
            <SlidersHorizontal /> Directive
          </Button>
          {!isEmpty && scanButton}
        </>
      }
    >
      {notices}
      <NewsDigestList
        digests={data?.digests ?? null}
        isLoading={isLoading}
        scanButton={scanButton}
        onReload={reload}
        onOpen={openDigest}
      />
      {isSettingUp && <NewsSettingsDialog onClose={() => setIsSettingUp(false)} />}
    </Screen>
  );
}

/** Where what a scan lacks can be set up. */
function WayOut({ reason }: { reason?: string }) {
  if (reason === 'no-interests') {
    return (
      <Button size="small" onClick={() => openView('interests')}>
        Open Interests
      </Button>
    );
  }
  if (reason !== 'no-articles') return null;
  return (
    <Button size="small" onClick={() => openView('apiProviders', OPTIONAL_SERVICES)}>
      Add a search key
    </Button>
  );
}
