/*
 * Ties the trends screen together: it loads the status, the list of digests and the open digest,
 * starts scans, and chooses what to show. One piece of state, the chosen identifier, separates the
 * two modes: null shows the list beside its first digest, an identifier shows that digest alone.
 * The open digest depends on the list, so its path is known only once the list is there or a
 * choice was made. Failures of the three requests are joined into one message.
 */
import { CalendarDays, TrendingUp } from 'lucide-react';
import { useState } from 'react';
import { DigestFailure } from '#lib/digests/digest-failure.js';
import { DigestLayout } from '#lib/digests/digest-layout.js';
import { DigestList, type ListedDigest } from '#lib/digests/digest-list.js';
import { DirectiveButton } from '#lib/digests/directive-button.js';
import { FirstScan } from '#lib/digests/first-scan.js';
import { MissedScan } from '#lib/digests/missed-scan.js';
import { ScanState } from '#lib/digests/scan-state.js';
import { useDigestScan } from '#lib/digests/use-digest-scan.js';
import { reloadAnswers, useAnswer } from '#lib/server/use-answer.js';
import { Button } from '#lib/ui/button.js';
import { Screen } from '#lib/ui/screen.js';
import { EmptyState, LoadingState } from '#lib/ui/states.js';
import { openView } from '#lib/window/navigation.js';
import { countOf } from '#lib/words/count-of.js';
import { formatClock, formatWeekday } from '#lib/words/format-times.js';
import type {
  TrendDigestList as StoredDigests,
  TrendDigestAnswer,
  TrendDigestSummary,
  TrendScanResult,
  TwitterTrendsStatus,
} from '#shared/news/twitter-trends.js';
import { useChosenTab } from '../imports/chosen-tab.js';
import { FailedScan } from './failed-scan.js';
import { TrendSettingsDialog } from './settings/trend-settings-dialog.js';
import { STATUS_PATH } from './settings/use-scan-extent.js';
import { TrendPage } from './trend-page.js';
import { TrendsStatusBanner } from './trends-status-banner.js';

const DIGESTS = '/api/twitter-trends/digests';

/** What people on X say of the user's interests: the list of all scans beside the latest one, or one scan alone. */
export function TwitterTrendsView() {
  const status = useAnswer<TwitterTrendsStatus>(STATUS_PATH);
  const list = useAnswer<StoredDigests>(DIGESTS);
  // The title takes the first ten characters of the identifier as the day, so identifiers have to
  // begin with a date in the form YYYY-MM-DD.
  const [chosen, setChosen] = useState<string | null>(null);
  const digests = list.data?.digests ?? [];
  // Undefined while the list is not loaded or is empty; the request below then gets null in place
  // of a path.
  const openId = chosen ?? digests[0]?.identifier;
  // Encoded because the identifier becomes one segment of the path, where a slash or question mark
  // would change its meaning.
  const page = useAnswer<TrendDigestAnswer>(openId ? `${DIGESTS}/${encodeURIComponent(openId)}` : null);
  const digest = page.data?.digest;
  const trendScan = useDigestScan<TrendScanResult>({
    name: 'trends-scan',
    path: '/api/twitter-trends',
    elsewhere: 'No digest of trends was made',
    // Giving up the choice brings the user back to the list, where the first digest is the open
    // one.
    onDigest: () => setChosen(null),
  });
  const { scan, startScan, dismiss } = trendScan;
  // Asks the raw answer and not the list above, which falls back to an empty array: while the list
  // is unknown this is false, so the invitation to a first scan does not appear too early.
  const isEmpty = list.data?.digests.length === 0;
  // Only an explicit false counts as not connected. While the status is loading or has failed, the
  // scan button stays available.
  const isConnected = status.data?.connected !== false;
  // Only the first error is told, in this order, and its retry is the same reload whichever
  // request has failed.
  const error = list.error ?? page.error ?? status.error;

  // Serves the refresh button and the retry alike, and asks for the status along with the list.
  const reload = () => reloadAnswers(DIGESTS, STATUS_PATH);
  const connect = () => {
    // Set before the view opens, so that the importers come up with the tab for X already chosen.
    useChosenTab.setState({ tab: 'x' });
    openView('ingestion');
  };

  // Without a connection it could only say so once more.
  const scanButton = isConnected && (
    <Button look="primary" isBusy={scan.isRunning} onClick={startScan}>
      {scan.isRunning ? 'Scanning…' : 'Scan now'}
    </Button>
  );
  // This stands in one of two places. If a digest is there or the list is known to be empty, it
  // goes above that content; otherwise it replaces the loading label in the lead. The two
  // conditions below exclude each other, so it never appears twice.
  const failure = error && (
    <DigestFailure what="Your trends" reason={error} isShown={Boolean(digest) || isEmpty} onRetry={reload} />
  );
  // Counts days and not digests: the dates B, B, A make 2.
  const dayCount = new Set(digests.map(({ date }) => date)).size;
  // False when one digest was chosen, which leaves its page without a list at the side.
  const digestList = !chosen && digests.length > 0 && (
    <DigestList
      label="Trend digests"
      summary={`${countOf(digests.length, 'digest')} across ${countOf(dayCount, 'day')}`}
      digests={listByDay(digests)}
      openKey={openId}
      onOpen={setChosen}
      onReload={reload}
    />
  );

  // The key of the screen changes with the choice, so React mounts everything inside it anew. The
  // hooks above belong to this component and not to the screen, so answers, choice and a running
  // scan outlast that change.
  return (
    <Screen
      // Another digest is read from its beginning.
      key={chosen}
      title={chosen ? formatWeekday(chosen.slice(0, 'YYYY-MM-DD'.length)) : 'Twitter Trends'}
      description={!chosen && 'What people on X say about your interests, grouped into trends.'}
      onBack={chosen ? () => setChosen(null) : undefined}
      backLabel={chosen ? 'Back to digest list' : undefined}
      actions={
        !chosen && (
          <>
            <DirectiveButton
              title="What Lumora should look for, when, and what it may cost"
              dialog={(onClose) => <TrendSettingsDialog status={status.data} onClose={onClose} />}
            />
            {!isEmpty && scanButton}
          </>
        )
      }
    >
      {status.data && !chosen && (isConnected || !isEmpty) && (
        <TrendsStatusBanner
          status={status.data}
          onNavigateToIngestion={connect}
          onNavigateToInterests={() => openView('interests')}
        />
      )}
      <ScanState
        digestScan={trendScan}
        title="Lumora is reading what people say"
        detail="This takes up to a minute. You can leave this screen meanwhile."
        failure={(failed) => <FailedScan scan={failed} onDismiss={dismiss} />}
      />
      {!chosen && isConnected && !scan.isRunning && list.data?.missedAt && (
        <MissedScan missedAt={list.data.missedAt} />
      )}
      {isEmpty && !isConnected && (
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
      )}
      {isEmpty && isConnected && (
        <FirstScan
          icon={<TrendingUp />}
          title="No Twitter trend digests yet."
          hint={
            <>
              Click <strong>Scan now</strong> to run your first scan. Each scan searches Twitter once per
              interest, clusters the top tweets into trends, and saves a digest you can browse later.
            </>
          }
          action={scanButton}
        />
      )}
      {(digest || isEmpty) && failure}
      {digest && <TrendPage digest={digest} list={digestList} />}
      {!digest && !isEmpty && (
        <DigestLayout
          overview={null}
          lead={failure || <LoadingState label={list.isLoading ? 'Loading digests…' : 'Loading digest…'} />}
          list={digestList}
        />
      )}
    </Screen>
  );
}

/** A day with several scans has a heading, and each of them its time. */
function listByDay(digests: readonly TrendDigestSummary[]): ListedDigest[] {
  return digests.map((digest, index) => {
    const { identifier, date, ranAt, trendCount, readsConsumed, titles, model } = digest;
    const day = formatWeekday(date);
    // Counted over the whole list, as a digest has to know of later scans of its day too: the
    // first of them already needs the heading and a time for its name.
    const scanCount = digests.filter((each) => each.date === date).length;
    // Compares with the digest before, so scans of one day have to be next to each other or the
    // heading would repeat. For the dates B, B, A this gives true, false, true; B gets a heading,
    // whereas A has a single scan and bears the day as its name. Before the first digest there is
    // none, so it is first in its day too.
    const isFirst = digests[index - 1]?.date !== date;
    return {
      key: identifier,
      date,
      name: scanCount === 1 ? day : ranAt ? formatClock(ranAt) : 'scan',
      heading: scanCount > 1 && isFirst && (
        <h2 className="flex items-center gap-2 px-3 pt-3 font-medium">
          <CalendarDays aria-hidden className="size-4 text-ink-faint" /> {day}
          <span className="font-normal text-ink-faint text-xs">{scanCount} scans</span>
        </h2>
      ),
      counts: [countOf(trendCount, 'trend'), ...(readsConsumed > 0 ? [countOf(readsConsumed, 'read')] : [])],
      model,
      ranAt,
      headlines: titles,
    };
  });
}
