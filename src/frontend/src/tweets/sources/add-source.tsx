/*
 * Offers one field for both notes and addresses and tells them apart by the shape of what was
 * typed. On submit an address goes to addUrlSource and anything else to addTextSource, along with
 * the optional name. Both fields are emptied only after the call reports success.
 */
import type { FormEvent, ReactNode } from 'react';
import { useKeptText } from '#lib/forms/use-form.js';
import { Button } from '#lib/ui/button.js';
import { TextArea, TextField } from '#lib/ui/field.js';
import { parseTweetUrl } from '#shared/writing/tweet-drafts.js';
import type { useTweetSources } from './use-tweet-sources.js';

/**
 * The whole input has to be one address without spaces. An address followed by a remark therefore
 * counts as text.
 */
const ADDRESS = /^https?:\/\/\S+$/i;

type AddSourceProps = {
  actions: Pick<
    ReturnType<typeof useTweetSources>,
    'isAddingSource' | 'error' | 'addTextSource' | 'addUrlSource'
  >;
  /** Other ways to add one. */
  children: ReactNode;
};

/** Takes a text or the address of a page. What could not be added stays in the field. */
export function AddSource({ actions, children }: AddSourceProps) {
  const { isAddingSource, error, addTextSource, addUrlSource } = actions;
  const [text, setText] = useKeptText('tweet-source/text');
  const [label, setLabel] = useKeptText('tweet-source/label');
  const wanted = text.trim();
  const isAddress = ADDRESS.test(wanted);

  const submit = async (event: FormEvent) => {
    event.preventDefault();
    if (!wanted) return;
    // An address is sent trimmed, a text just as it was typed. During the wait, text and label
    // keep their values from the time of sending, which is why the updates below can tell whether
    // a field has changed since.
    const isAdded = await (isAddress ? addUrlSource(wanted, label) : addTextSource(text, label));
    if (!isAdded) return;
    // What was typed meanwhile belongs to the next one.
    setText((typed) => (typed === text ? '' : typed));
    setLabel((typed) => (typed === label ? '' : typed));
  };

  // Whether an address is that of a tweet changes only the word on the button here; pages and
  // tweets are both added through addUrlSource.
  return (
    <form onSubmit={submit} className="flex flex-col gap-3">
      <TextArea
        label="Add something that drafts may start from"
        placeholder="Notes, a quotation, or the address of a page or tweet"
        rows={3}
        error={error}
        value={text}
        onChange={({ target }) => setText(target.value)}
      />
      {wanted && (
        <TextField
          label="Name (optional)"
          maxLength={120}
          value={label}
          onChange={({ target }) => setLabel(target.value)}
        />
      )}
      <div className="flex flex-wrap gap-2">
        <Button type="submit" disabled={!wanted} isBusy={isAddingSource}>
          {isAddress ? (parseTweetUrl(wanted) ? 'Add tweet' : 'Add page') : 'Add text'}
        </Button>
        {children}
      </div>
    </form>
  );
}
