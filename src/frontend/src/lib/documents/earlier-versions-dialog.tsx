/*
 * Shows the earlier versions of one open text and puts a chosen one in place of the present text.
 * One request fetches the list, and a second one, which depends on the first, fetches the text of
 * the chosen version. That text is shown read-only and is also what the button hands to the
 * document. The dialog closes itself only after the document reports that the replacement was
 * saved; otherwise it stays open with the failure.
 */
import { History } from 'lucide-react';
import { useState } from 'react';
import type { TextVersionAnswer, TextVersionList } from '#shared/texts/text-versions.js';
import { useAnswer } from '../server/use-answer.js';
import { useAttempts } from '../server/use-attempts.js';
import { Button } from '../ui/button.js';
import { Dialog } from '../ui/dialog.js';
import { RichText } from '../ui/rich-text/rich-text.js';
import { Select } from '../ui/select.js';
import { EmptyState, ErrorState, LoadingState } from '../ui/states.js';
import { formatBytes } from '../words/format-bytes.js';
import { formatMoment } from '../words/format-times.js';
import type { DocumentItem } from './document-kind.js';
import type { TextFormat } from './text-blocks.js';
import type { TextDocument } from './text-document.js';

type EarlierVersionsDialogProps<Item extends DocumentItem> = {
  document: TextDocument<Item>;
  /** The route that lists the earlier versions. With an `id`, it answers that one. */
  path: string;
  onClose: () => void;
};

/** The earlier versions of a text, to look at and to bring back. */
export function EarlierVersionsDialog<Item extends DocumentItem>({
  document,
  path,
  onClose,
}: EarlierVersionsDialogProps<Item>) {
  const { data, error, reload } = useAnswer<TextVersionList>(path);
  // Null until the user picks something. Meanwhile the first version of the list counts as chosen,
  // so no effect has to copy it into the state once the list arrives.
  const [chosenId, setChosenId] = useState<string | null>(null);
  const versions = data?.versions ?? [];
  const id = chosenId ?? versions[0]?.id;
  // Without an id the path is null, so no version is asked for while the list is loading or empty.
  // The id is appended with `&`, so `path` must already contain a query: `?of=a` and the id `b/c`
  // give `?of=a&id=b%2Fc`.
  const version = useAnswer<TextVersionAnswer>(id ? `${path}&id=${encodeURIComponent(id)}` : null);
  const [failure, setFailure] = useState<string | null>(null);
  const { attempt, isRunning } = useAttempts(setFailure);

  async function bringBack(text: string): Promise<void> {
    const isBack = await attempt('The version was not brought back', async () => {
      // Only the text comes from the old version. `withText` puts it into the item that `replace`
      // hands over.
      const isSaved = await document.replace((item) => document.kind.withText(item, text));
      // `replace` tells of a failed save by its result. Throwing turns that into a failed attempt,
      // which keeps the dialog open.
      if (!isSaved) throw new Error(document.state.getState().error ?? '');
    });
    if (isBack) onClose();
  }

  // The error of the list goes first, and the retry below follows the same order: it reloads the
  // list if that failed, else the version.
  const problem = error ?? version.error;
  return (
    <Dialog
      isOpen
      width="large"
      title="Earlier versions"
      description={`What “${document.title()}” was before it was replaced.`}
      onClose={onClose}
      failure={failure}
      footer={
        version.data && (
          <Button
            look="primary"
            title="The present text goes into this list"
            disabled={isRunning()}
            onClick={() => void bringBack(version.data!.text)}
          >
            Bring back
          </Button>
        )
      }
    >
      {id && (
        <Select
          label="Version"
          value={id}
          options={versions.map(({ id, savedAt, bytes, passage }) => ({
            value: id,
            label: formatMoment(savedAt),
            detail: passage ? `with “${passage}”` : formatBytes(bytes, 1, 'B'),
          }))}
          onChange={setChosenId}
        />
      )}
      {problem && <ErrorState message={problem} onRetry={() => void (error ? reload() : version.reload())} />}
      {!problem && data && !id && (
        <EmptyState
          icon={<History />}
          title="No earlier versions yet"
          hint="Whenever a model, another program or you replace this text, the one before is kept here."
        />
      )}
      {!problem && (!data || (id && !version.data)) && <LoadingState />}
      {!problem && version.data && (
        <VersionText key={id} text={version.data.text} format={document.kind.format} />
      )}
    </Dialog>
  );
}

/**
 * The text is passed as `initialText`, so the caller sets the version's id as `key`: another
 * choice mounts a new view instead of changing the text of an open one.
 */
function VersionText({ text, format }: { text: string; format: TextFormat }) {
  return (
    <div className="mt-3 h-[50vh] overflow-auto rounded-md border border-line bg-ground">
      {format === 'code' ? (
        <pre className="whitespace-pre-wrap break-words p-3 font-mono text-ink-soft text-xs">{text}</pre>
      ) : (
        <RichText label="Earlier version" format={format} initialText={text} isReadOnly />
      )}
    </div>
  );
}
