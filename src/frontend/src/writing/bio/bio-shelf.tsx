/*
 * Shows the bios as cards with their full drafts, or an invitation to write the first one. List,
 * opening, creating and removing come from the `bios` object, which the cards call directly. Each
 * card can copy its draft without the bio being opened.
 */
import { Plus, UserRound } from 'lucide-react';
import { Button } from '#lib/ui/button.js';
import { Notice } from '#lib/ui/notice.js';
import { Screen } from '#lib/ui/screen.js';
import { EmptyState, ErrorState, LoadingState } from '#lib/ui/states.js';
import { openView } from '#lib/window/navigation.js';
import { countOf } from '#lib/words/count-of.js';
import type { BioRecord } from '#shared/profile/bios.js';
import { countWords } from '#shared/texts/count-words.js';
import { TextCard, TextCards } from '../shelf/text-card.js';
import { BIO_PRESETS, nameBio } from './bio-options.js';
import { CopyBioButton } from './copy-bio-button.js';
import type { Bios } from './use-bios.js';

/** All bios, each ready to be copied. */
export function BioShelf({ bios }: { bios: Bios }) {
  const { list, createBio, isCreating } = bios;
  // Undefined until the list has been loaded, which is not the same as an empty list: the first
  // shows loading or an error, the second the invitation.
  const known = list.data?.bios;
  // The New button in the header waits for at least one bio, because the empty state brings its
  // own. A known list goes before an error, so a failed reload does not take the cards away.
  return (
    <Screen
      title="Bio"
      answers={[list]}
      onBack={() => openView('home')}
      backLabel="Back to Home"
      actions={
        known &&
        known.length > 0 && (
          <Button look="primary" isBusy={isCreating} onClick={() => void createBio()}>
            {!isCreating && <Plus />} New
          </Button>
        )
      }
    >
      {bios.error && <Notice tone="bad">{bios.error}</Notice>}
      {known?.length === 0 ? (
        <EmptyState
          icon={<UserRound />}
          title="How shall others read about you?"
          hint="A byline, a speaker bio or an About page, written from what Kestrelbay knows of you. Every word is yours to change."
          action={
            <Button look="primary" isBusy={isCreating} onClick={() => void createBio()}>
              New bio
            </Button>
          }
        />
      ) : known ? (
        <TextCards>
          {known.map((bio) => (
            <BioCard key={bio.id} bio={bio} bios={bios} />
          ))}
        </TextCards>
      ) : list.error ? (
        <ErrorState
          title="Your bios could not be loaded"
          message={list.error}
          onRetry={() => void list.reload()}
        />
      ) : (
        <LoadingState />
      )}
    </Screen>
  );
}

/**
 * The card is opening when its id is the one in `openingId`, so just the chosen card shows it.
 */
function BioCard({ bio, bios }: { bio: BioRecord; bios: Bios }) {
  const preset = BIO_PRESETS.find(({ value }) => value === bio.preset)?.label;
  // Zero words have two effects below: the card is drawn as a note, and there is no copy button,
  // as there is nothing to copy.
  const words = countWords(bio.draft);
  return (
    <TextCard
      title={nameBio(bio)}
      beginning={bio.draft}
      isWhole
      isNote={words === 0}
      facts={`${preset} · ${countOf(words, 'word')}`}
      action={words > 0 && <CopyBioButton draft={bio.draft} />}
      isOpening={bios.openingId === bio.id}
      onOpen={() => void bios.openBio(bio.id)}
      onDelete={() => void bios.remove(bio)}
    />
  );
}
