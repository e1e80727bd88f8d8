/*
 * The news screen, which shows either the latest digest with the list of all days or one chosen
 * day alone. `chosen` decides between them: it gives the date, the date gives the path of the
 * digest to load, and title, back button, actions and list follow from it. List and digest are two
 * separate answers, so each can be loading or failing while the other is there. A scan runs beside
 * both, and its callback clears the choice.
 */
import { Newspaper } from 'lucide-react';
import { useState } from 'react';
import { DigestFailure } from '#lib/digests/digest-failure.js';
import { DigestLayout } from '#lib/digests/digest-layout.js';
import { DigestList, type ListedDigest } from '#lib/digests/digest-list.js';
import { DirectiveButton } from '#lib/digests/directive-button.js';
import { FirstScan } from '#lib/digests/first-scan.js';
import { MissedScan } from '#lib/digests/missed-scan.js';
import { reloadAnswers, useAnswer } from '#lib/server/use-answer.js';
import { Button } from '#lib/ui/button.js';
import { Screen } from '#lib/ui/screen.js';
import { LoadingState } from '#lib/ui/states.js';
import { countOf } from '#lib/words/count-of.js';
import { formatWeekday } from '#lib/words/format-times.js';
import type {
  NewsDigest,
  NewsDigestAnswer,
  NewsDigestSummary,
  NewsDigestList as StoredDigests,
} from '#shared/news/news.js';
import { FrontPage } from './front-page.js';
import { NewsScanState, useNewsScan } from './news-scan.js';
import { useWantedStory } from './open-story.js';
import { SearchServices } from './search-services.js';
import { NewsSettingsDialog } from './settings/news-settings-dialog.js';

const DIGESTS = '/api/news/digests';

/** The news on the user's interests: the list of all days beside the latest one, or one day alone. */
export function NewsView() {
  const list = useAnswer<StoredDigests>(DIGESTS, { failure: 'Failed to load digests ({status})' });
  const { date: wanted, title: wantedTitle } = useWantedStory();
  // `wanted` only gives the first value. It is still compared later: the day that the user was led
  // to gets no button back to the list, and its story is marked only while that day is open.
  const [chosen, setChosen] = useState(wanted);
  const digests = list.data?.digests ?? [];
  // With days 2026-03-03 and 2026-03-01 listed and none chosen, this is 2026-03-03, and the path
  // below ends in it. Before the list is there it is undefined and the path is null.
  const date = chosen ?? digests[0]?.date;
  const page = useAnswer<NewsDigestAnswer>(date ? `${DIGESTS}/${encodeURIComponent(date)}` : null, {
    failure: 'Failed to load digest ({status})',
  });
  const digest = page.data?.digest;
  // With no choice left, the page follows the first entry of the list again, which is where a new
  // digest appears.
  const newsScan = useNewsScan(() => setChosen(null));
  const { scan, startScan } = newsScan;
  // Read from the answer and not from `digests`, which is also empty while the list is not known.
  const isEmpty = list.data?.digests.length === 0;
  const error = list.error ?? page.error;
  const reload = () => reloadAnswers('/api/news/');

  // Used in one of two places: among the actions once there are digests or while that is unknown,
  // and inside the invitation when there are none.
  const scanButton = (
    <Button look="primary" title="Run a fresh news scan now" isBusy={scan.isRunning} onClick={startScan}>
      {scan.isRunning ? 'Scanning…' : 'Scan now'}
    </Button>
  );
  // Stands above the content if there is a digest or the list is empty, and otherwise in the
  // lead's place instead of the loading state. The two conditions exclude each other, so it shows
  // once.
  const failure = error && (
    <DigestFailure what="Your news" reason={error} isShown={Boolean(digest) || isEmpty} onRetry={reload} />
  );
  const digestList = !chosen && digests.length > 0 && (
    <DigestList
      label="News digests"
      summary={countOf(digests.length, 'digest')}
      digests={digests.map(toListed)}
      openKey={date}
      onOpen={setChosen}
      onReload={reload}
    />
  );

  return (
    <Screen
      // Another digest is read from its beginning.
      key={chosen}
      title={chosen ? formatWeekday(chosen) : 'News'}
      description={
        chosen ? digest && countStories(digest) : 'Personal news digests curated against your interests.'
      }
      // Who was led here from another screen goes back there.
      onBack={chosen && chosen !== wanted ? () => setChosen(null) : undefined}
      backLabel={chosen && chosen !== wanted ? 'Back to digest list' : undefined}
      actions={
        !chosen && (
          <>
            <DirectiveButton
              title="Edit the directive — your free-text guidance for how Lumora should curate your news"
              dialog={(onClose) => <NewsSettingsDialog onClose={onClose} />}
            />
            {!isEmpty && scanButton}
          </>
        )
      }
    >
      <NewsScanState newsScan={newsScan} />
      {!chosen && !scan.isRunning && list.data?.missedAt && <MissedScan missedAt={list.data.missedAt} />}
      {isEmpty && (
        <FirstScan
          icon={<Newspaper />}
          title="No news digests yet."
          hint={
            <>
              Click <strong>Scan now</strong> to run your first digest. Your interests + directive shape what
              Lumora surfaces.
            </>
          }
          action={
            <div className="flex flex-col items-center gap-3">
              {scanButton}
              <SearchServices />
            </div>
          }
        />
      )}
      {(digest || isEmpty) && failure}
      {digest && (
        <FrontPage digest={digest} list={digestList} wantedTitle={chosen === wanted ? wantedTitle : ''} />
      )}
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

function countStories({ stories = [], rawArticlesCount }: NewsDigest): string {
  const count = countOf(stories.length, 'story', 'stories');
  // A count of zero, or none at all, leaves only the number of stories. With 3 raw articles the
  // text ends in "from 3 raw articles".
  return rawArticlesCount > 0 ? `${count} from ${rawArticlesCount} raw articles` : count;
}

function toListed({ date, storyCount, ...digest }: NewsDigestSummary): ListedDigest {
  const counts = [countOf(storyCount, 'story', 'stories')];
  // The rest of the summary is spread first, so the fields built here win over any of the same
  // name.
  return { ...digest, key: date, date, name: formatWeekday(date), counts };
}
