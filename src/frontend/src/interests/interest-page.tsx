/*
 * Puts one interest on a screen of its own, with its actions above, its news on one side and
 * earlier conversations on the other. The interest comes in from the parent, while the news are
 * fetched here by its id and the conversations are searched by its title. Editing opens a card on
 * the same screen, and its changes go through the shared interests object.
 */
import { Pencil } from 'lucide-react';
import { nameDigestDay } from '#lib/digests/format-digest.js';
import { Badge } from '#lib/ui/badge.js';
import { Button } from '#lib/ui/button.js';
import { RowActions } from '#lib/ui/list/row-actions.js';
import { Notice } from '#lib/ui/notice.js';
import { Screen } from '#lib/ui/screen.js';
import type { InterestItem } from '#shared/news/interests.js';
import { openStory } from '../news/open-story.js';
import { listInterestActions } from './interest-actions.js';
import { InterestEditor, useInterestEditor } from './interest-editor.js';
import { NoNewsYet } from './no-news-yet.js';
import { SaidBefore } from './said-before.js';
import { useInterestNews } from './use-interest-news.js';
import type { Interests } from './use-interests.js';

/**
 * Without onBack the screen gets no label for going back either.
 */
type InterestPageProps = { interest: InterestItem; interests: Interests; onBack?: () => void };

/** All that there is on one topic: what has happened, and what the user has said of it. */
export function InterestPage({ interest, interests, onBack }: InterestPageProps) {
  const { id, title, description, archived } = interest;
  // The error belongs to the shared interests object and not to this interest, so dismissing it
  // here dismisses it for the list as well.
  const { error, dismissError } = interests;
  // The hook sits here because two places need it: the Edit button is disabled while the card is
  // open, and the card is mounted only then.
  const editor = useInterestEditor(interest);
  // Until there is an answer this has no length, so neither the list nor a sentence about missing
  // news is shown. Only an answer with no stories brings one up, and which one depends on whether
  // the interest is archived, as a scan is offered only for an active one.
  const news = useInterestNews(id);
  return (
    <Screen
      title={title}
      description={
        <>
          {archived && (
            <span className="mr-2">
              <Badge>archived</Badge>
            </span>
          )}
          {description || 'No description yet. It tells Lumora what about it you care for.'}
        </>
      }
      onBack={onBack}
      backLabel={onBack && 'Back to your interests'}
      actions={
        <>
          <RowActions actions={listInterestActions(interest, interests)} />
          <Button disabled={editor.isOpen} onClick={editor.open}>
            <Pencil /> Edit
          </Button>
        </>
      }
    >
      {error && (
        <Notice tone="bad" onDismiss={dismissError}>
          {error}
        </Notice>
      )}
      {editor.isOpen && <InterestEditor interest={interest} interests={interests} onClose={editor.close} />}
      <div className="grid @4xl:grid-cols-2 items-start gap-x-10 gap-y-8">
        <section aria-label="In the news">
          <h2 className="border-line border-b pb-2 font-semibold text-base">In the news</h2>
          {news?.length === 0 &&
            (archived ? (
              <p className="py-3 text-ink-faint">Your news leave it out while it is archived.</p>
            ) : (
              <NoNewsYet />
            ))}
          <ul>
            {news?.map((story) => (
              <li key={`${story.date} ${story.title}`} className="border-line border-b">
                <button
                  type="button"
                  onClick={() => openStory(story)}
                  className="flex w-full items-baseline gap-4 px-2 py-3 text-left hover:bg-raised/50"
                >
                  <span className="min-w-0 flex-1">{story.title}</span>
                  <span className="shrink-0 text-ink-faint text-sm">{nameDigestDay(story.date)}</span>
                </button>
              </li>
            ))}
          </ul>
        </section>
        <SaidBefore topic={title} />
      </div>
    </Screen>
  );
}
