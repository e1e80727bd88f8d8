import { Plus, Sparkles } from 'lucide-react';
import { useState } from 'react';
import { Button } from '../lib/ui/button.js';
import { Checkbox } from '../lib/ui/checkbox.js';
import { RowList } from '../lib/ui/list/row-list.js';
import { Notice } from '../lib/ui/notice.js';
import { RefreshButton } from '../lib/ui/refresh-button.js';
import { Screen } from '../lib/ui/screen.js';
import { EmptyState, LoadingState } from '../lib/ui/states.js';
import { StopButton } from '../lib/ui/stop-button.js';
import { CandidatePanel } from './candidate-panel.js';
import { InterestForm } from './interest-form.js';
import { InterestRow } from './interest-row.js';
import { type Interests, useInterests } from './use-interests.js';

/** The topics that the user follows. The news are chosen by them. */
export function InterestsView() {
  const interests = useInterests();
  const { error, dismissError, isRunning, discovery, mined } = interests;
  const [isAdding, setIsAdding] = useState(false);

  return (
    <Screen
      title="Interests"
      description="Topics you care about — curated manually or mined from your keystones + profile. Foundation for the News feature."
      actions={
        <>
          <StopButton errand={discovery} size="normal" />
          <Button
            title="Scan your existing keystones and profile for candidate interests you can adopt."
            isBusy={discovery.isRunning}
            onClick={() => void discovery.start()}
          >
            {!discovery.isRunning && <Sparkles />} Discover from profile
          </Button>
          <Button look="primary" aria-expanded={isAdding} onClick={() => setIsAdding(!isAdding)}>
            <Plus /> Add
          </Button>
        </>
      }
    >
      {/* It stays while it is closed, and so does what was typed in it. */}
      <InterestForm
        isOpen={isAdding}
        isBusy={isRunning('add')}
        onAdd={interests.add}
        onClose={() => setIsAdding(false)}
      />
      {mined && <CandidatePanel mined={mined} interests={interests} />}
      {error && (
        <Notice tone="bad" onDismiss={dismissError}>
          {error}
        </Notice>
      )}
      <InterestItems interests={interests} />
    </Screen>
  );
}

function InterestItems({ interests }: { interests: Interests }) {
  const { items, isLoading, reload } = interests;
  const [showsArchived, setShowsArchived] = useState(false);
  const archivedCount = items?.filter(({ archived }) => archived).length ?? 0;
  const shown = items?.filter(({ archived }) => showsArchived || !archived) ?? [];

  return (
    <section aria-label="Your interests" className="flex flex-col gap-2">
      <div className="flex min-h-7 items-center gap-4 text-ink-faint text-sm">
        {items && (
          <span>
            {items.length - archivedCount} active
            {archivedCount > 0 && ` · ${archivedCount} archived`}
          </span>
        )}
        {archivedCount > 0 && (
          <Checkbox label="Show archived" isChecked={showsArchived} onChange={setShowsArchived} />
        )}
        <span className="ml-auto">
          <RefreshButton isLoading={isLoading} onClick={reload} />
        </span>
      </div>
      {!items && isLoading && <LoadingState label="Loading interests…" />}
      {items && shown.length === 0 && (
        <EmptyState
          icon={<Sparkles />}
          title="No interests yet."
          hint={
            <>
              Click <strong>Discover from profile</strong> to surface candidates, or <strong>Add</strong> one
              manually.
            </>
          }
        />
      )}
      {shown.length > 0 && (
        <RowList label="Interests">
          {shown.map((interest) => (
            <InterestRow key={interest.id} interest={interest} interests={interests} />
          ))}
        </RowList>
      )}
    </section>
  );
}
