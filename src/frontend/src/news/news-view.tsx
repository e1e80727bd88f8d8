import { SlidersHorizontal } from 'lucide-react';
import { useState } from 'react';
import type { NewsDigestList as DigestListAnswer, NewsScanResult } from '../../../shared/news.js';
import { sendJson } from '../lib/api.js';
import { countOf, formatDigestDate } from '../lib/digests/format-digest.js';
import { nameFailure } from '../lib/explain-failure.js';
import { openView } from '../lib/navigation.js';
import { Button } from '../lib/ui/button.js';
import { Notice } from '../lib/ui/notice.js';
import { Screen } from '../lib/ui/screen.js';
import { reloadAnswers, useAnswer } from '../lib/use-answer.js';
import { useAttempts } from '../lib/use-attempts.js';
import { NewsDigestDetail } from './news-digest-detail.js';
import { NewsDigestList } from './news-digest-list.js';
import { NewsSettingsDialog } from './settings/news-settings-dialog.js';
import { useOpenDigest } from './use-open-digest.js';

type FailedScan = Extract<NewsScanResult, { success: false }>;

/** The news on the user's interests, day by day. */
export function NewsView() {
  const { data, error, isLoading } = useAnswer<DigestListAnswer>('/api/news/digests', {
    explain: (error) => nameFailure(error, 'Failed to load digests ({status})'),
  });
  const { attempt, error: workError, setError, isRunning } = useAttempts<'scan' | 'open' | 'reload'>();
  const { digest, nextDate, open, close } = useOpenDigest();
  const [failedScan, setFailedScan] = useState<FailedScan | null>(null);
  const [isSettingUp, setIsSettingUp] = useState(false);

  const openDigest = (date: string) =>
    attempt(
      'open',
      () =>
        open(date).catch((error) => {
          throw new Error(nameFailure(error, 'Failed to load digest ({status})'), { cause: error });
        }),
      '',
    );

  const scan = async () => {
    setFailedScan(null);
    let date: string | null = null;
    const work = async () => {
      const result = await sendJson<NewsScanResult>('POST', '/api/news/scan');
      if (result.success) date = result.digest.date;
      else setFailedScan(result);
      await reloadAnswers('/api/news/digests');
    };
    if ((await attempt('scan', work, 'Scan failed ({status})')) && date) await openDigest(date);
  };

  const notices = (
    <>
      {failedScan && (
        <Notice tone="warning" onDismiss={() => setFailedScan(null)}>
          <p className="font-medium text-ink">
            Scan didn't produce a digest{failedScan.reason && ` (${failedScan.reason})`}
          </p>
          {failedScan.note}
        </Notice>
      )}
      {(workError ?? error) && (
        <Notice tone="bad" onDismiss={workError ? () => setError(null) : undefined}>
          {workError ?? error}
        </Notice>
      )}
    </>
  );

  if (digest) {
    const raw = digest.rawArticlesCount > 0 && ` from ${digest.rawArticlesCount} raw articles`;
    return (
      <Screen
        // Another digest is read from its beginning.
        key={digest.date + digest.ranAt}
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

  return (
    <Screen
      title="News"
      description="Personal news digests curated against your interests."
      onBack={() => openView('home')}
      actions={
        <>
          <Button
            title="Edit the directive — your free-text guidance for how Lumora should curate your news"
            aria-pressed={isSettingUp}
            onClick={() => setIsSettingUp(true)}
          >
            <SlidersHorizontal /> Directive
          </Button>
          <Button look="primary" title="Run a fresh news scan now" isBusy={isRunning('scan')} onClick={scan}>
            {isRunning('scan') ? 'Scanning…' : 'Scan now'}
          </Button>
        </>
      }
    >
      {notices}
      <NewsDigestList
        digests={data?.digests ?? null}
        isLoading={isLoading}
        isReloading={isRunning('reload')}
        onReload={() => attempt('reload', () => reloadAnswers('/api/news/digests'), '')}
        onOpen={openDigest}
      />
      {isSettingUp && <NewsSettingsDialog onClose={() => setIsSettingUp(false)} />}
    </Screen>
  );
}
