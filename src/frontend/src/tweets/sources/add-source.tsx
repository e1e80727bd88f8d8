import { type FormEvent, type ReactNode, useState } from 'react';
import { parseTweetUrl } from '../../../../shared/tweet-drafts.js';
import { useKeptText } from '../../lib/forms/use-form.js';
import { Button } from '../../lib/ui/button.js';
import { Card } from '../../lib/ui/card.js';
import { Choice } from '../../lib/ui/choice.js';
import { TextArea, TextField } from '../../lib/ui/field.js';
import type { useTweetSources } from './use-tweet-sources.js';

type AddSourceProps = {
  actions: Pick<
    ReturnType<typeof useTweetSources>,
    'isAddingSource' | 'error' | 'addTextSource' | 'addUrlSource'
  >;
  /** Other ways to add one. */
  children: ReactNode;
};

/** Takes a text or the address of a page. What could not be added stays in the fields. */
export function AddSource({ actions, children }: AddSourceProps) {
  const { isAddingSource, error, addTextSource, addUrlSource } = actions;
  const [kind, setKind] = useState<'text' | 'url'>('text');
  const [text, setText] = useKeptText('tweet-source/text');
  const [url, setUrl] = useKeptText('tweet-source/url');
  const [label, setLabel] = useKeptText('tweet-source/label');
  const isText = kind === 'text';
  const isEmpty = !(isText ? text : url).trim();

  const submit = async (event: FormEvent) => {
    event.preventDefault();
    if (isEmpty) return;
    const isAdded = await (isText ? addTextSource(text, label) : addUrlSource(url, label));
    if (!isAdded) return;
    // What was typed meanwhile belongs to the next one.
    if (isText) setText((typed) => (typed === text ? '' : typed));
    else setUrl((typed) => (typed === url ? '' : typed));
    setLabel((typed) => (typed === label ? '' : typed));
  };

  return (
    <Card title="Add a source" actions={children}>
      <form onSubmit={submit} className="flex flex-col gap-3">
        <Choice
          label="Kind of source"
          isLabelHidden
          options={[
            { value: 'text', label: 'Text' },
            { value: 'url', label: 'Web page or tweet' },
          ]}
          value={kind}
          onChange={setKind}
        />
        {isText ? (
          <TextArea
            label="Text"
            rows={4}
            error={error}
            value={text}
            onChange={({ target }) => setText(target.value)}
          />
        ) : (
          <TextField
            label="Address"
            placeholder="https://"
            error={error}
            value={url}
            onChange={({ target }) => setUrl(target.value)}
          />
        )}
        <TextField
          label="Name (optional)"
          maxLength={120}
          value={label}
          onChange={({ target }) => setLabel(target.value)}
        />
        <Button type="submit" className="self-end" disabled={isEmpty} isBusy={isAddingSource}>
          {isText ? 'Add text' : parseTweetUrl(url) ? 'Add tweet' : 'Add page'}
        </Button>
      </form>
    </Card>
  );
}
