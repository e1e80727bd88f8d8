/*
 * Shows one draft as a card that is either read or edited. The parent asks for editing through
 * isEdited, useEditor turns that into editor.isOpen, and this one flag decides the body, the count
 * in the header and the actions below. While it is open, DraftEditor stands in place of the text;
 * the seeds stay visible in both states.
 */
import { useEditor } from '#lib/forms/begun-forms.js';
import { Card } from '#lib/ui/card.js';
import { classNames } from '#lib/ui/class-names.js';
import { RelativeTime } from '#lib/ui/relative-time.js';
import { formatAgo } from '#lib/words/format-times.js';
import { nameModel } from '#lib/words/model-names.js';
import { shortenText } from '#shared/texts/cut-text.js';
import { TWEET_CHAR_LIMIT, type TweetDraft } from '#shared/writing/tweet-drafts.js';
import { DraftActions } from './draft-actions.js';
import { DraftEditor } from './draft-editor.js';
import { SeedPanels } from './seed-panels.js';

const NAME_LENGTH = 40;

type TweetDraftCardProps = {
  draft: TweetDraft;
  isEdited: boolean;
  onEdit: () => void;
  onEditEnd: () => void;
};

export function TweetDraftCard({ draft, isEdited, onEdit, onEditEnd }: TweetDraftCardProps) {
  const { text, generatedAt, source, model, charCount, editedAt, metadata } = draft;
  // The same name goes to useEditor and to DraftEditor, so that both speak of one form. The id in
  // it keeps the forms of two drafts apart.
  const formName = `tweet-draft/${draft.id}`;
  // What is drawn follows editor.isOpen, not isEdited, which is only the parent's request.
  const editor = useEditor({ name: formName, isAsked: isEdited, onClose: onEditEnd });
  return (
    <Card label={`Draft: ${shortenText(text, NAME_LENGTH)}`} className="flex flex-col gap-3">
      <header className="flex justify-between gap-4 text-ink-faint text-xs">
        <span>
          <RelativeTime time={generatedAt} format={formatAgo} /> · {source}
          {model && ` · ${nameModel(model)}`}
        </span>
        <span className="flex gap-2">
          {editedAt && <em>edited</em>}
          {/* The editor counts what is being written. */}
          {!editor.isOpen && <CharCount count={charCount} />}
        </span>
      </header>
      {editor.isOpen ? (
        <DraftEditor name={formName} draft={draft} onClose={editor.close} />
      ) : (
        <p className="whitespace-pre-wrap break-words text-lg">{text}</p>
      )}
      {metadata && <SeedPanels seeds={metadata} />}
      {!editor.isOpen && <DraftActions draft={draft} onEdit={onEdit} />}
    </Card>
  );
}

/**
 * A count equal to the limit still fits. Only from one character more does it get the warning
 * colour and the added words.
 */
export function CharCount({ count }: { count: number }) {
  const isTooLong = count > TWEET_CHAR_LIMIT;
  return (
    <span className={classNames('tabular-nums', isTooLong && 'text-grok')}>
      {count}/{TWEET_CHAR_LIMIT}
      {isTooLong && ' · too long to post'}
    </span>
  );
}
