/*
 * Gathers the answers for the tweets screen and divides them among six tabs. One `editor` serves
 * the profile form, the tone tab and the button for a single draft, so all of them work from the
 * same saved profile. The open tab is state of this component because the button in the header and
 * the list of pending drafts switch it too. Without an answer for the drafts an error takes the
 * place of the tabs; if another answer fails, a notice appears above them.
 */
import { useState } from 'react';
import { reloadAnswers, useAnswer, useLastAnswer } from '#lib/server/use-answer.js';
import { Button } from '#lib/ui/button.js';
import { ErrandProgress } from '#lib/ui/errand-progress.js';
import { RetryNotice } from '#lib/ui/retry-notice.js';
import { Screen } from '#lib/ui/screen.js';
import { ErrorState, LoadingState } from '#lib/ui/states.js';
import { Tabs } from '#lib/ui/tabs.js';
import type { IngestedTweets } from '#shared/imports/imported-tweets.js';
import type { PostedTweetList, ToneProfileAnswer, TweetDraftList } from '#shared/writing/tweet-drafts.js';
import { PendingDrafts } from './drafts/pending-drafts.js';
import { PostedLog } from './drafts/posted-log.js';
import { useGenerateDraft } from './drafts/use-generate-draft.js';
import { INGESTED_PATH, IngestedTweetList } from './ingested/ingested-tweet-list.js';
import { ProfileForm } from './profile/profile-form.js';
import { TweetSources } from './sources/tweet-sources.js';
import { ToneTab } from './tone/tone-tab.js';
import { TWEET_DRAFTS, useTweetsProfile } from './use-tweets-profile.js';

/** Tweets that are drafted in the user's voice. Posting them is up to the user. */
export function TweetsView() {
  const [tab, setTab] = useState('drafts');
  const editor = useTweetsProfile();
  const drafts = useAnswer<TweetDraftList>(TWEET_DRAFTS);
  // Undefined until the user asks for more, and the path then names no limit. Each request for
  // more asks for four times what is shown: with 25 tweets on screen the path ends in
  // `?limit=100`.
  const [postedLimit, setPostedLimit] = useState<number>();
  const posted = useAnswer<PostedTweetList>(
    `${TWEET_DRAFTS}/posted${postedLimit === undefined ? '' : `?limit=${postedLimit}`}`,
  );
  // Another limit makes another path, whose answer may still be on its way. The log is given this
  // value instead of `posted.data`, and the next limit is counted from it.
  const lastPosted = useLastAnswer(posted.data);
  const tone = useAnswer<ToneProfileAnswer>(`${TWEET_DRAFTS}/tone-profile`);
  // Asks for a single tweet, because only `total` is used, as the count on the tab. Its loading
  // and its error are not looked at below, so a failure costs no more than that number.
  const ingested = useAnswer<IngestedTweets>(`${INGESTED_PATH}?limit=1&offset=0`);
  const { drafting, generateDraftNow } = useGenerateDraft(editor);

  const { saved } = editor;
  // Only the first failure in this order is shown. All four paths begin with `TWEET_DRAFTS`, which
  // is what a retry reloads.
  const error = editor.error ?? drafts.error ?? posted.error ?? tone.error;
  // One of the four still loading is enough to show the loading state in place of the tabs.
  const isLoading = [editor, drafts, posted, tone].some((answer) => answer.isLoading);
  // Tells that a task was once made for the drafts. It says nothing about whether that task still
  // exists or is switched on.
  const isSetUp = Boolean(saved?.scheduledTaskId);
  const toneProfile = tone.data?.toneProfile ?? null;

  return (
    <Screen
      title="Tweets"
      description="Lumora drafts tweets in your voice. You read, edit and post them."
      actions={
        <Button
          look={isSetUp ? 'primary' : 'secondary'}
          disabled={!saved}
          isBusy={drafting.isRunning}
          onClick={() => {
            // Leads to where the press will show its effect: the pending drafts, or the form that
            // has to be saved first. The call below is made in both cases; without a saved profile
            // it tells the user so and sends nothing.
            setTab(isSetUp ? 'drafts' : 'profile');
            void generateDraftNow();
          }}
        >
          {drafting.isRunning ? 'Drafting…' : 'Draft one now'}
        </Button>
      }
    >
      {error && drafts.data && (
        <RetryNotice onRetry={() => reloadAnswers(TWEET_DRAFTS)}>
          Not all of your tweets could be loaded. {error}
        </RetryNotice>
      )}
      <ErrandProgress errand={drafting} title="Lumora is writing a draft" />
      {isLoading ? (
        <LoadingState />
      ) : !drafts.data ? (
        <ErrorState
          title="Your drafts could not be loaded"
          message={error ?? ''}
          onRetry={() => void reloadAnswers(TWEET_DRAFTS)}
        />
      ) : (
        <Tabs
          label="Parts of Tweets"
          current={tab}
          onChange={setTab}
          tabs={[
            {
              id: 'drafts',
              label: 'Pending',
              count: drafts.data.drafts.length,
              content: (
                <PendingDrafts
                  drafts={drafts.data.drafts}
                  isSetUp={isSetUp}
                  onSetUp={() => setTab('profile')}
                />
              ),
            },
            {
              id: 'posted',
              label: 'Posted',
              content: (
                <PostedLog
                  list={lastPosted}
                  onMore={() => setPostedLimit(4 * (lastPosted?.posted.length ?? 0))}
                />
              ),
            },
            {
              id: 'profile',
              label: 'Profile & schedule',
              content: saved && (
                <ProfileForm saved={saved} editor={editor} hasToneProfile={toneProfile !== null} />
              ),
            },
            { id: 'tone', label: 'Tone profile', content: <ToneTab record={toneProfile} editor={editor} /> },
            { id: 'sources', label: 'Sources', content: <TweetSources /> },
            {
              id: 'ingested',
              label: 'Imported',
              count: ingested.data?.total,
              content: <IngestedTweetList />,
            },
          ]}
        />
      )}
    </Screen>
  );
}
