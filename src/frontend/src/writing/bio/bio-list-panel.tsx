/*
 * Shows the bios as a column of rows, with a button for a new one and a way back to Home. List,
 * open bio and actions come from the `bios` object; the panel keeps no state of its own. A click
 * on a row calls `openBio`, and the mark moves by way of `openingId` before the bio is there.
 */
import { ArrowLeft, Plus } from 'lucide-react';
import type { ReactNode } from 'react';
import type { BioRecord } from '../../../../shared/bios.js';
import { countWords } from '../../../../shared/count-words.js';
import { classNames } from '../../lib/class-names.js';
import { openView } from '../../lib/navigation.js';
import { Button, IconButton } from '../../lib/ui/button.js';
import { Notice } from '../../lib/ui/notice.js';
import { ErrorState, LoadingState } from '../../lib/ui/states.js';
import { BIO_PRESETS } from './bio-options.js';
import type { Bios } from './use-bios.js';

type BioListPanelProps = {
  bios: Bios;
  /** Stands below the words that there are no bios yet. */
  whenEmpty: ReactNode;
};

/**
 * Data is looked at before the error, so a list that is already known stays visible when loading
 * it again fails. The error page needs a failure with no data, and the loading state stands for
 * neither.
 */
export function BioListPanel({ bios, whenEmpty }: BioListPanelProps) {
  // `openingId` goes before the open bio when a row is marked: with "a" open and "b" on its way,
  // "b" is marked. Once `openingId` is empty, the id of the open one counts.
  const { list, open, openingId, openBio, createBio, isCreating } = bios;
  const { data, error, reload } = list;
  return (
    <section aria-label="Bios" className="flex min-h-0 flex-1 flex-col">
      <header className="relative flex items-center gap-1 border-line border-b pt-5 pr-4 pb-4 pl-10">
        <IconButton
          label="Back to Home"
          size="small"
          className="absolute left-2"
          onClick={() => openView('home')}
        >
          <ArrowLeft />
        </IconButton>
        <h1 className="flex-1 font-semibold text-xl">Bio</h1>
        <Button isBusy={isCreating} onClick={() => void createBio()}>
          {!isCreating && <Plus />} New
        </Button>
      </header>
      {bios.error && (
        <div className="py-3 pr-4 pl-10">
          <Notice tone="bad">{bios.error}</Notice>
        </div>
      )}
      {data ? (
        <ul className="min-h-0 flex-1 overflow-y-auto">
          {data.bios.length === 0 && (
            <li>
              <p className="py-6 pr-4 pl-10 text-ink-faint text-sm">No bios yet.</p>
              {whenEmpty}
            </li>
          )}
          {data.bios.map((bio) => (
            <BioRow
              key={bio.id}
              bio={bio}
              isOpen={bio.id === (openingId ?? open?.text.id())}
              onOpen={() => void openBio(bio.id)}
            />
          ))}
        </ul>
      ) : error ? (
        <ErrorState title="Your bios could not be loaded" message={error} onRetry={() => void reload()} />
      ) : (
        <LoadingState />
      )}
    </section>
  );
}

/**
 * The whole row is a button, and `aria-current` tells screen readers what the colours tell the
 * eye.
 */
function BioRow({ bio, isOpen, onOpen }: { bio: BioRecord; isOpen: boolean; onOpen: () => void }) {
  // Trimmed, so a title of mere spaces is shown as "Untitled" and in the softer colour.
  const title = bio.title.trim();
  const preset = BIO_PRESETS.find(({ value }) => value === bio.preset)?.label;
  // Counted from the draft in the list, which changes when a save is answered and not while
  // typing.
  const words = countWords(bio.draft);
  return (
    <li>
      <button
        type="button"
        aria-current={isOpen}
        onClick={onOpen}
        className={classNames(
          'flex w-full flex-col border-l-2 py-2.5 pr-4 pl-[38px] text-left -outline-offset-2',
          isOpen ? 'border-sun bg-raised' : 'border-transparent hover:bg-raised',
        )}
      >
        <span className={classNames('w-full truncate font-medium', !title && 'text-ink-soft')}>
          {title || 'Untitled'}
        </span>
        <span className="text-ink-faint text-xs tabular-nums">
          {preset} · {words === 1 ? '1 word' : `${words} words`}
        </span>
      </button>
    </li>
  );
}
