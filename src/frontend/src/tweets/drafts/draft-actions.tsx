/*
 * Offers what can be done with a waiting draft: open it in the network's editor, visit the pages
 * it came from, copy, edit, mark as posted or delete. The changes to the server follow one
 * pattern: send the request, reload the answers under TWEET_DRAFTS, then tell the user. Opening
 * the editor does not mark the draft as posted, which remains a step of its own.
 */
import { Copy, ExternalLink, Pencil, Send, Trash2 } from 'lucide-react';
import { sendJson } from '#lib/server/api.js';
import { reloadAnswers } from '#lib/server/use-answer.js';
import { useAttempts } from '#lib/server/use-attempts.js';
import { Button } from '#lib/ui/button.js';
import { confirm } from '#lib/window/confirm.js';
import { copyText } from '#lib/window/copy-text.js';
import { offerUndo } from '#lib/window/offer-undo.js';
import { openExternalLink } from '#lib/window/open-external-link.js';
import { showToast } from '#lib/window/toast.js';
import { TWEET_SITE, tweetPageUrl } from '#shared/news/tweet-page.js';
import { leadsOutside } from '#shared/values/outside-address.js';
import type { TweetAddress, TweetDraft } from '#shared/writing/tweet-drafts.js';
import { TWEET_DRAFTS } from '../use-tweets-profile.js';
import { takeBackPosted } from './take-back-posted.js';

/** Followed by the encoded text of a draft, it opens the network's own editor. */
const TWEET_COMPOSE_INTENT = `https://${TWEET_SITE}/intent/tweet?text=`;

export function DraftActions({ draft, onEdit }: { draft: TweetDraft; onEdit: () => void }) {
  const { id, text } = draft;
  // The id is encoded, so that a slash or question mark in it cannot change the path.
  const path = `${TWEET_DRAFTS}/${encodeURIComponent(id)}`;
  const { attempt, isRunning } = useAttempts();

  const markPosted = () =>
    attempt('Failed', async () => {
      // The order matters: if the request fails, neither the reload nor the offer to undo is
      // reached. The lists are fresh by the time the message appears.
      await sendJson('POST', `${path}/mark-posted`);
      await reloadAnswers(TWEET_DRAFTS);
      // The posted entry goes by the draft's id, so this id is enough to take it back.
      offerUndo('Marked posted', () => takeBackPosted(id), { type: 'success' });
    });
  const remove = async () => {
    const isDeleted = await confirm({
      title: 'Delete this draft?',
      message: 'This cannot be undone.',
      confirmLabel: 'Delete',
      isDestructive: true,
      // Passed to the dialog instead of run after it, so the outcome of the dialog covers the
      // deletion and the reload too. The toast below depends on that outcome.
      work: async () => {
        await sendJson('DELETE', path);
        await reloadAnswers(TWEET_DRAFTS);
      },
    });
    if (isDeleted) showToast('Deleted');
  };

  return (
    <div className="flex flex-wrap items-center gap-1.5">
      <Button
        size="small"
        title="Open Twitter compose with this text"
        onClick={() => openExternalLink(TWEET_COMPOSE_INTENT + encodeURIComponent(text))}
      >
        <Send /> Open in Twitter
      </Button>
      {describeOrigins(draft).map(({ label, title, address }) => (
        <Button key={label} size="small" title={title} onClick={() => openExternalLink(address)}>
          <ExternalLink /> {label}
        </Button>
      ))}
      <div className="flex grow flex-wrap [&>button]:px-1.5!">
        <Button
          size="small"
          look="quiet"
          onClick={async () => showToast((await copyText(text)) ? 'Copied' : 'Copy failed')}
        >
          <Copy /> Copy
        </Button>
        <Button size="small" look="quiet" onClick={onEdit}>
          <Pencil /> Edit
        </Button>
        <Button
          size="small"
          look="quiet"
          title="Move to posted log"
          isBusy={isRunning()}
          onClick={markPosted}
        >
          Mark Posted
        </Button>
        <Button size="small" look="quiet" className="ml-auto hover:text-bad!" onClick={remove}>
          <Trash2 /> Delete
        </Button>
      </div>
    </div>
  );
}

/**
 * The label also serves as the key of its button, so the labels within one list must differ.
 */
type Origin = { label: string; title: string; address: string };

/** The pages that the draft was written from, where they can be opened. */
function describeOrigins({ metadata }: TweetDraft): Origin[] {
  const { seedTweet, source, newsTopic } = metadata ?? {};
  // A draft without a seed tweet gets the second wording too, but has no address and is filtered
  // out below.
  const kind = seedTweet?.isTrending
    ? {
        label: 'Open Trending Tweet',
        title: 'Open the trending tweet on Twitter — quote-tweet, reply, or just view it',
      }
    : {
        label: 'Open Original Tweet',
        title: 'Open the original tweet on Twitter — from there you can quote, reply, or just view it',
      };
  // Up to three origins, in the order of their buttons. Without a newsTopic the last title would
  // end in "undefined"; its address is then missing as well, so it is never shown.
  const origins = [
    { ...kind, address: pageOf(seedTweet) },
    {
      label: 'Open Source Tweet',
      title: 'Open the source tweet on Twitter — quote, reply, or just view it',
      address: pageOf(source?.tweetMeta),
    },
    {
      label: 'Open Source Article',
      title: `Open the source article: ${newsTopic?.sourceTitle || newsTopic?.title}`,
      address: newsTopic?.sourceUrl,
    },
  ];
  // Drops origins with a missing or empty address and those that leadsOutside refuses. The type
  // guard tells the compiler that what remains has an address.
  return origins.filter((origin): origin is Origin =>
    Boolean(origin.address && leadsOutside(origin.address)),
  );
}

function pageOf(tweet: Partial<{ [Part in keyof TweetAddress]: string | null }> | null | undefined) {
  // Both parts are needed for a link: a tweet with an id but no username, or with an empty one,
  // gives null.
  return tweet?.username && tweet.tweetId ? tweetPageUrl(tweet.username, tweet.tweetId) : null;
}
