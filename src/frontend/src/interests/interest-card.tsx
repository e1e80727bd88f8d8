/*
 * Draws an interest as a card with its origin, description and latest headlines, or as an editor
 * while it is being edited. The title's button is stretched over the whole card by its `after:`
 * layer, so a click nearly anywhere calls `onOpen`. The menu and the headlines are lifted above
 * that layer with `relative z-10`, and a new control needs the same or its clicks open the card.
 * The menu is transparent until the card is hovered or the focus is within it.
 */
import { Pencil } from 'lucide-react';
import { nameDigestDay } from '#lib/digests/format-digest.js';
import { Badge } from '#lib/ui/badge.js';
import { classNames } from '#lib/ui/class-names.js';
import { RowActions } from '#lib/ui/list/row-actions.js';
import { DIMMED } from '#lib/ui/list/row-look.js';
import { formatMoment } from '#lib/words/format-times.js';
import type { InterestItem } from '#shared/news/interests.js';
import { openStory } from '../news/open-story.js';
import { listInterestActions } from './interest-actions.js';
import { InterestEditor, useInterestEditor } from './interest-editor.js';
import { OriginBadge } from './interest-origin.js';
import { useInterestNews } from './use-interest-news.js';
import type { Interests } from './use-interests.js';

/**
 * With 5 stories the card shows 2 and “and 3 more”. With exactly 2 the last line is left out.
 */
const HEADLINES = 2;

type InterestCardProps = { interest: InterestItem; interests: Interests; onOpen: () => void };

/** A topic and the latest news on it. */
export function InterestCard({ interest, interests, onOpen }: InterestCardProps) {
  const { id, title, description, source, minedFrom, createdAt, archived } = interest;
  // Without a value no list is drawn, while an empty list says “No news on it yet”: unknown and
  // none are kept apart. For an archived interest the news is hidden either way.
  const news = useInterestNews(id);
  const editor = useInterestEditor(interest);
  // Stands below both hooks, since React needs the same hooks in the same order on each render.
  // The editor gets its own `li`, so the surrounding list stays valid.
  if (editor.isOpen) {
    return (
      <li>
        <InterestEditor interest={interest} interests={interests} onClose={editor.close} />
      </li>
    );
  }
  // Kept out of `listInterestActions`, as it needs the editor's state in this card. It comes first
  // in the menu, for archived interests too.
  const edit = { label: 'Edit', icon: <Pencil />, onSelect: editor.open };
  return (
    <li
      className={classNames(
        'group/card relative flex flex-col rounded-lg border border-line bg-panel p-5 hover:border-line-strong',
        archived && DIMMED,
      )}
    >
      <div className="flex items-start gap-2">
        <div className="flex min-w-0 flex-1 flex-wrap items-center gap-x-2">
          <h2 className="min-w-0 break-words font-semibold text-lg">
            <button
              type="button"
              onClick={onOpen}
              // All of the card is the button, but for the controls in it.
              className="text-left outline-none after:absolute after:inset-0 after:rounded-lg focus-visible:after:outline-2 focus-visible:after:outline-sun"
            >
              <span title={`Added ${formatMoment(createdAt)}`}>{title}</span>
            </button>
          </h2>
          {source !== 'manual' && <OriginBadge source={source} minedFrom={minedFrom} />}
          {archived && <Badge>archived</Badge>}
        </div>
        <div className="relative z-10 -mt-0.5 -mr-2 flex opacity-0 focus-within:opacity-100 group-hover/card:opacity-100">
          <RowActions actions={[edit, ...listInterestActions(interest, interests)]} />
        </div>
      </div>
      {description && <p className="line-clamp-3 whitespace-pre-line text-ink-soft">{description}</p>}
      {news && !archived && (
        <ul className="mt-auto flex flex-col gap-1 pt-4 text-sm">
          {news.slice(0, HEADLINES).map((story) => (
            <li key={`${story.date} ${story.title}`} className="flex gap-3">
              <button
                type="button"
                className="relative z-10 line-clamp-2 min-w-0 flex-1 text-left text-info hover:underline"
                title={story.title}
                onClick={() => openStory(story)}
              >
                {story.title}
              </button>
              <span className="shrink-0 text-ink-faint">{nameDigestDay(story.date)}</span>
            </li>
          ))}
          {news.length === 0 && <li className="text-ink-faint">No news on it yet</li>}
          {news.length > HEADLINES && (
            <li className="text-ink-faint">and {news.length - HEADLINES} more in the last weeks</li>
          )}
        </ul>
      )}
    </li>
  );
}
