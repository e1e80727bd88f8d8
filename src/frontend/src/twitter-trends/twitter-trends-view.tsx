import { SlidersHorizontal, TrendingUp } from 'lucide-react';
import { useState } from 'react';
import type {
  TrendDigestList as DigestListAnswer,
  TrendDigestAnswer,
  TrendScanResult,
  TwitterTrendsStatus,
} from '../../../shared/twitter-trends.js';
import { useChosenTab } from '../imports/chosen-tab.js';
import { formatDigestDate } from '../lib/digests/format-digest.js';
import { useDigestScan } from '../lib/digests/use-digest-scan.js';
import { openView } from '../lib/navigation.js';
import { Button } from '../lib/ui/button.js';
import { Notice } from '../lib/ui/notice.js';
import { RefreshButton } from '../lib/ui/refresh-button.js';
import { Screen } from '../lib/ui/screen.js';
import { EmptyState, ErrorState } from '../lib/ui/states.js';
import { StopButton } from '../lib/ui/stop-button.js';
import { reloadAnswers, useAnswer } from '../lib/use-answer.js';
import { FailedScan } from './failed-scan.js';
import { TrendSettingsDialog } from './settings/trend-settings-dialog.js';
import { STATUS_PATH } from './settings/use-scan-extent.js';
import { TrendDigestDetail } from './trend-digest-detail.js';
import { TrendDigestList } from './trend-digest-list.js';
import { TrendsStatusBanner } from './trends-status-banner.js';

const DIGESTS_PATH = '/api/twitter-trends/digests';

/** What people on X say of the user's interests. */
export function TwitterTrendsView() {
  const [openId, setOpenId] = useState<string | null>(null);
  // A digest may be read while the next one is made.
  const scans = useDigestScan<TrendScanResult>({ name: 'trends-scan', path: '/api/twitter-trends' });
  if (openId) return <OpenDigest identifier={openId} onBack={() => setOpenId(null)} />;
  return <Digests scans={scans} onOpen={setOpenId} />;
}

function OpenDigest({ identifier, onBack }: { identifier: string; onBack: () => void }) {
  const path = `${DIGESTS_PATH}/${encodeURIComponent(identifier)}`;
  const { data, error, isLoading, reload } = useAnswer<TrendDigestAnswer>(path);
  return (
    <Screen
      title={formatDigestDate(identifier.slice(0, 'YYYY-MM-DD'.length))}
      onBack={onBack}
      backLabel="Back to digest list"
      isWide
    >
      {error && !data && (
        <ErrorState title="This digest could not be loaded" message={error} onRetry={reload} />
      )}
      <TrendDigestDetail digest={data?.digest ?? null} isLoading={isLoading} />
    </Screen>
  );
}

type DigestsProps = {
  scans: ReturnType<typeof useDigestScan<TrendScanResult>>;
  onOpen: (identifier: string) => void;
};

function Digests({ scans, onOpen }: DigestsProps) {
  const { scan, startScan, failedScan, scanError, dismiss } = scans;
  const isScanning = scan.isRunning;
  const status = useAnswer<TwitterTrendsStatus>(STATUS_PATH);
  const list = useAnswer<DigestListAnswer>(DIGESTS_PATH);
  const [isSettingUp, setIsSettingUp] = useState(false);
  const error = list.error ?? status.error;
  const reload = () => reloadAnswers(DIGESTS_PATH, STATUS_PATH);
  const isEmpty = list.data?.digests.length === 0;
  const isConnected = status.data?.connected !== false;

  const connect = () => {
    useChosenTab.setState({ tab: 'x' });
    openView('ingestion');
  };

  // It could only say once more that there is no connection.
  const scanButton = isConnected && (
    <>
      <StopButton errand={scan} size="normal" />
      <Button look="primary" isBusy={isScanning} onClick={startScan}>
        {isScanning ? 'Scanning…' : 'Scan now'}
      </Button>
    </>
  );

  return (
    <Screen
      title="Twitter Trends"
      description="What people on X say about your interests, grouped into trends."
      actions={
        <>
          <Button aria-pressed={isSettingUp} onClick={() => setIsSettingUp(true)}>
            <SlidersHorizontal /> Directive
          </Button>
          {!isEmpty && scanButton}
        </>
      }
    >
      {status.data && (isConnected || !isEmpty) && (
        <TrendsStatusBanner
          status={status.data}
          onNavigateToIngestion={connect}
          onNavigateToInterests={() => openView('interests')}
        />
      )}
      {isScanning && (
        <p role="status" className="text-ink-faint text-sm">
          This takes up to a minute. You can leave this screen meanwhile.
        </p>
      )}
      {failedScan && <FailedScan scan={failedScan} onDismiss={dismiss} />}
      {scanError && (
        <Notice tone="bad" onDismiss={dismiss}>
          {scanError}
        </Notice>
      )}
      {error && (
        <Notice tone="bad" action={<RefreshButton label="Try again" onClick={reload} />}>
          {list.data ? 'Your digests may be out of date.' : 'Your digests could not be loaded.'} {error}
        </Notice>
      )}
      {isEmpty && !isConnected ? (
        <EmptyState
          icon={<TrendingUp />}
          title="Twitter is not connected."
          hint="Connect it under Library → Importers → X to enable Twitter scans. Each scan searches Twitter once per interest, clusters the top tweets into trends, and saves a digest you can browse later."
          action={
            <Button look="primary" onClick={connect}>
              Connect X
            </Button>
          }
        />
      ) : (
        <TrendDigestList
          digests={list.data?.digests ?? null}
          isLoading={list.isLoading}
          scanButton={scanButton}
          onOpen={onOpen}
          onReload={reload}
        />
      )}
      {isSettingUp && <TrendSettingsDialog status={status.data} onClose={() => setIsSettingUp(false)} />}
    </Screen>
  );
}
