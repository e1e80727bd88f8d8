/*
 * Draws one source as a row with a switch, a short preview, a few facts and a way to remove it.
 * The row keeps no state: the switch and Remove pass the whole source to the actions from the
 * parent, and the row shows the source it is given next. One that is turned off is dimmed but
 * stays in the list.
 */
import { Trash2 } from 'lucide-react';
import { Badge } from '#lib/ui/badge.js';
import { Row } from '#lib/ui/list/row.js';
import { RelativeTime } from '#lib/ui/relative-time.js';
import { Switch } from '#lib/ui/switch.js';
import { WebLink } from '#lib/ui/web-link.js';
import { formatAgo } from '#lib/words/format-times.js';
import { toPreview, toTypedPreview } from '#shared/markdown/plain-text.js';
import type { TweetSource } from '#shared/writing/tweet-drafts.js';
import type { useTweetSources } from './use-tweet-sources.js';

/**
 * Looked up by the source's type, so that a 'url' reads as "page" on the badge. A type without an
 * entry would not compile.
 */
const TYPE_LABELS = { text: 'text', url: 'page', tweet_url: 'tweet' };
const PREVIEW_LENGTH = 300;

type TweetSourceRowProps = {
  source: TweetSource;
  actions: Pick<ReturnType<typeof useTweetSources>, 'toggleSource' | 'deleteSource'>;
};

/**
 * The preview depends on the type: the content of a page goes through toPreview, that of a text or
 * tweet through toTypedPreview. Both get the same length, and the paragraph then shows two lines
 * at most.
 */
export function TweetSourceRow({ source, actions }: TweetSourceRowProps) {
  const { type, label, content, sourceUrl, createdAt, enabled } = source;
  return (
    <Row
      title={
        <Switch
          label={label}
          title="Drafts may start from this"
          isOn={enabled}
          onChange={(isOn) => actions.toggleSource(source, isOn)}
        />
      }
      detail={
        <p className="line-clamp-2">
          {(type === 'url' ? toPreview : toTypedPreview)(content, PREVIEW_LENGTH)}
        </p>
      }
      facts={
        <>
          <Badge>{TYPE_LABELS[type]}</Badge>
          <span>
            added <RelativeTime time={createdAt} format={formatAgo} />
          </span>
          {sourceUrl && <WebLink address={sourceUrl}>{sourceUrl}</WebLink>}
        </>
      }
      actions={[
        {
          label: 'Remove',
          name: `Remove ${label}`,
          icon: <Trash2 />,
          isDanger: true,
          // The row does not wait for the removal, so void drops the promise.
          onSelect: () => void actions.deleteSource(source),
        },
      ]}
      isDimmed={!enabled}
    />
  );
}
