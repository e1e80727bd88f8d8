/*
 * Shows either the list of interests or the page of a single one, switched by an id held in state.
 * The interests are loaded once at the top and handed down, so list and page work on the same
 * data, errors and running actions. Around the list stand the form for a new interest, the search
 * for candidates in the profile and the states of loading and failure. Changes made below reach
 * the screen through the shared object, from which the shown items are derived again on each
 * render.
 */
import { Plus, Sparkles } from 'lucide-react';
import { useState } from 'react';
import { Button } from '#lib/ui/button.js';
import { Checkbox } from '#lib/ui/checkbox.js';
import { ErrandProgress } from '#lib/ui/errand-progress.js';
import { Notice } from '#lib/ui/notice.js';
import { RefreshButton } from '#lib/ui/refresh-button.js';
import { Screen } from '#lib/ui/screen.js';
import { EmptyState, ErrorState, LoadingState } from '#lib/ui/states.js';
import { useNavigation } from '#lib/window/navigation.js';
import { CandidatePanel } from './candidate-panel.js';
import { InterestCard } from './interest-card.js';
import { InterestForm } from './interest-form.js';
import { InterestPage } from './interest-page.js';
import { type Interests, useInterests } from './use-interests.js';

/** The topics that the user follows, with what each has brought. The news are chosen by them. */
export function InterestsView() {
  const interests = useInterests();
  const wanted = useNavigation(({ initialSection }) => initialSection);
  // The wanted id is only the initial value. A later change of it does not move a view that is
  // already mounted.
  const [openId, setOpenId] = useState(wanted);
  // The open interest is looked up anew on each render. While the items are loading, or once the
  // interest has been deleted, nothing is found and the list is shown instead.
  const open = interests.items?.find(({ id }) => id === openId);
  if (open) {
    // Who was led here from another screen goes back there.
    const onBack = open.id === wanted ? undefined : () => setOpenId(null);
    // The key makes React mount a fresh page for another id, so no editing state is carried over
    // from one interest to the next.
    return <InterestPage key={open.id} interest={open} interests={interests} onBack={onBack} />;
  }
  // List and page replace each other, so the state inside the list, such as a pressed Add, starts
  // anew on the way back.
  return <InterestList interests={interests} onOpen={setOpenId} />;
}

type InterestListProps = { interests: Interests; onOpen: (id: string) => void };

function InterestList({ interests, onOpen }: InterestListProps) {
  const { items, isLoading, isRunning, error, dismissError, reload, discovery, mined } = interests;
  // Null leaves the choice to the number of items: an empty list opens the form, while items still
  // loading keep it shut. After Cancel it holds false, and the form stays closed even with an
  // empty list. Each press must set a new object, since the form takes its focus by that change.
  const [asked, setAsked] = useState<{ isOpen: boolean } | null>(null);
  // Whoever has none yet finds the field to write the first one in.
  const isAdding = asked?.isOpen ?? items?.length === 0;
  // An error shows in one of two places. With items on screen, or when it can be dismissed, it is
  // a notice above them; the notice offers a retry only where it cannot be dismissed. With no
  // items and nothing to dismiss it takes the place of the list.
  return (
    <Screen
      title="Interests"
      description="What your news go by. Topics you care about — curated manually or mined from your keystones + profile. Foundation for the News feature."
      actions={
        <>
          <Button
            title="Scan your existing keystones and profile for candidate interests you can adopt."
            isBusy={discovery.isRunning}
            onClick={() => void discovery.start()}
          >
            {!discovery.isRunning && <Sparkles />} Discover from profile
          </Button>
          {/* A form that has opened by itself is not closed by who wants to add: the press leads into it. */}
          <Button
            look={isAdding ? 'secondary' : 'primary'}
            aria-expanded={isAdding}
            onClick={() => setAsked({ isOpen: !asked?.isOpen })}
          >
            <Plus /> Add
          </Button>
        </>
      }
    >
      {/* It stays while it is closed, and so does what was typed in it. */}
      <InterestForm
        isOpen={isAdding}
        asked={asked}
        isBusy={isRunning('add')}
        onAdd={interests.add}
        onClose={() => setAsked({ isOpen: false })}
      />
      <ErrandProgress
        errand={discovery}
        title="Lumora is looking for what you care about"
        detail="She reads what is known of you. It takes a moment."
      />
      {mined && <CandidatePanel mined={mined} interests={interests} />}
      {error && (items || dismissError) && (
        <Notice
          tone="bad"
          action={!dismissError && <RefreshButton label="Try again" onClick={reload} />}
          onDismiss={dismissError}
        >
          {error}
        </Notice>
      )}
      {error && !items && !dismissError && (
        <ErrorState
          title="Your interests could not be loaded"
          message={error}
          onRetry={() => void reload()}
        />
      )}
      {!items && isLoading && <LoadingState label="Loading interests…" />}
      {items && (
        <InterestCards interests={interests} onOpen={onOpen} onAdd={() => setAsked({ isOpen: true })} />
      )}
    </Screen>
  );
}

/**
 * Mounted only once there are items, so the fallback to an empty array is there for the type.
 */
function InterestCards({ interests, onOpen, onAdd }: InterestListProps & { onAdd: () => void }) {
  const [showsArchived, setShowsArchived] = useState(false);
  const items = interests.items ?? [];
  // Counted over all items and not over those shown, so ticking the checkbox does not change the
  // numbers. Three items with one archived read "2 active · 1 archived".
  const archivedCount = items.filter(({ archived }) => archived).length;
  // Active interests pass in either case; the checkbox only adds the archived ones, in their place
  // in the given order.
  const shown = items.filter(({ archived }) => showsArchived || !archived);
  return (
    <section aria-label="Your interests" className="flex flex-col gap-2">
      <div className="flex min-h-7 items-center gap-4 text-ink-faint text-sm">
        <span>
          {items.length - archivedCount} active
          {archivedCount > 0 && ` · ${archivedCount} archived`}
        </span>
        {archivedCount > 0 && (
          <Checkbox label="Show archived" isChecked={showsArchived} onChange={setShowsArchived} />
        )}
        <span className="ml-auto">
          <RefreshButton isLoading={interests.isLoading} onClick={interests.reload} />
        </span>
      </div>
      {shown.length === 0 ? (
        <EmptyState
          icon={<Sparkles />}
          title="No interests yet."
          hint={
            <>
              Click{' '}
              <HintButton onClick={() => void interests.discovery.start()}>Discover from profile</HintButton>{' '}
              to surface candidates, or <HintButton onClick={onAdd}>Add</HintButton> one manually.
            </>
          }
        />
      ) : (
        <ul aria-label="Interests" className="grid @2xl:grid-cols-2 @6xl:grid-cols-3 gap-4">
          {shown.map((interest) => (
            <InterestCard
              key={interest.id}
              interest={interest}
              interests={interests}
              onOpen={() => onOpen(interest.id)}
            />
          ))}
        </ul>
      )}
    </section>
  );
}

/** The words name a button above, and do the same. */
function HintButton({ onClick, children }: { onClick: () => void; children: string }) {
  return (
    <button type="button" onClick={onClick} className="font-semibold text-ink-soft hover:underline">
      {children}
    </button>
  );
}
