/*
 * Puts the timeline screen together and holds the state its parts share: the open panels, the
 * scan, the selection and the edited event. The listing becomes markers for the drawing; choosing
 * one sets the selection, from which the event or keystone for the card is found. Editing from the
 * card hands the event to the panels, which open its dialog. While loading only a canvas is shown,
 * and without a listing an error with a retry takes the place of the drawing, with actions and
 * panels still there.
 */
import { useCallback, useMemo, useRef, useState } from 'react';
import { LumoraSunCanvas } from '#lib/sun/lumora-sun-canvas.js';
import { classNames } from '#lib/ui/class-names.js';
import { Screen } from '#lib/ui/screen.js';
import { ErrorState } from '#lib/ui/states.js';
import type { TimelineEvent } from '#shared/profile/timeline.js';
import { placeMarkers, type TimelineSelection } from './axis/markers.js';
import { type DrawingControls, TimelineDrawing } from './axis/timeline-drawing.js';
import { birthInstant } from './birth/birth-date.js';
import { BirthLink } from './birth/birth-link.js';
import { DateOfBirthPrompt } from './birth/date-of-birth-prompt.js';
import { useBirthPrompt } from './birth/use-birth-prompt.js';
import { TimelineEventCard } from './card/timeline-event-card.js';
import { EmptyTimeline } from './empty-timeline.js';
import { deleteTimelineEvent, promoteTimelineEvent } from './events/change-event.js';
import { ScanProgress } from './scan/scan-progress.js';
import { useTimelineScan } from './scan/use-timeline-scan.js';
import { TimelineActions } from './timeline-actions.js';
import { TimelinePanels } from './timeline-panels.js';
import { usePanels } from './use-panels.js';
import { reloadTimeline, useTimeline } from './use-timeline.js';

/** The user's life on one axis, from birth to now. */
export function TimelineView() {
  const { listing, error, isLoading, proposals, dateOfBirth } = useTimeline();
  const panels = usePanels();
  // Called once and passed down, because the hook keeps its awaited flag and its summary in local
  // state; a second call would have its own, and the panels would miss what the first one learned.
  const scan = useTimelineScan();
  // The settings tell whether to ask, and may be the last to arrive.
  const birthPrompt = useBirthPrompt(isLoading ? null : listing);
  // Lets the Fit button reach into the drawing. It is null while no drawing is mounted, as beside
  // the error state, where the button is still shown; hence the optional call.
  const drawing = useRef<DrawingControls>(null);
  // Holds kind and id instead of the item itself, so the card shows the item as the latest listing
  // has it, and goes away when the listing no longer contains it.
  const [selection, setSelection] = useState<TimelineSelection | null>(null);
  // Separate from the selection, since the dialog has to outlive the card it was opened from.
  const [edited, setEdited] = useState<TimelineEvent | null>(null);
  const unselect = useCallback(() => setSelection(null), []);

  const { events = [], keystones = [] } = listing ?? {};
  // Depends on the listing itself and repeats the fallbacks: the default arrays above are new at
  // each render without a listing, and would make the memo useless as dependencies.
  const markers = useMemo(() => placeMarkers(listing?.events ?? [], listing?.keystones ?? []), [listing]);

  // Has to stay below the hooks, as React needs the same hooks in the same order at each render.
  if (isLoading) {
    return (
      <div role="status" aria-label="Loading…" className="h-full">
        <LumoraSunCanvas />
      </div>
    );
  }

  // Compares the kind as well, so an event and a keystone with equal ids are never both chosen.
  const isChosen = (kind: TimelineSelection['kind'], id: string) =>
    selection?.kind === kind && selection.id === id;
  // At most one of the two is found, because a selection has one kind. If neither is, the drawing
  // gets no card.
  const event = events.find(({ id }) => isChosen('event', id));
  const keystone = keystones.find(({ id }) => isChosen('keystone', id));
  // These two stand beside the drawing, which then keeps 26rem free on its right instead of
  // running on beneath them.
  const hasSidePanel = panels.isOpen('proposals') || panels.isOpen('interview');

  return (
    <Screen
      title="Timeline"
      description={<BirthLink dateOfBirth={dateOfBirth} onEdit={birthPrompt.edit} />}
      actions={
        <TimelineActions
          proposalCount={proposals.length}
          scan={scan}
          isInterviewOpen={panels.isOpen('interview')}
          onOpen={panels.open}
          onFit={() => drawing.current?.fit()}
        />
      }
      isFilled
    >
      <div
        className={classNames(
          'relative h-full overflow-hidden',
          scan.isRunning || birthPrompt.prompt ? 'min-h-[31rem]' : 'min-h-96',
        )}
      >
        {listing ? (
          <div className={classNames('flex h-full flex-col', hasSidePanel && 'pr-[26rem]')}>
            {(scan.isRunning || birthPrompt.prompt) && (
              <div className="flex flex-col items-center gap-3 px-4 pt-4">
                {scan.isRunning && (
                  <div className="w-full max-w-md">
                    <ScanProgress scan={scan} />
                  </div>
                )}
                {birthPrompt.prompt && (
                  <DateOfBirthPrompt
                    key={birthPrompt.prompt}
                    initial={dateOfBirth}
                    isFirstTime={birthPrompt.prompt === 'first-time'}
                    onClose={birthPrompt.close}
                    onDismiss={birthPrompt.dismiss}
                  />
                )}
              </div>
            )}
            <TimelineDrawing
              controls={drawing}
              markers={markers}
              birth={dateOfBirth ? birthInstant(dateOfBirth) : null}
              selection={selection}
              onSelect={setSelection}
              card={
                (event || keystone) && (
                  <TimelineEventCard
                    key={selection?.id}
                    event={event}
                    keystone={keystone}
                    onClose={unselect}
                    onEdit={(chosen) => {
                      // The event comes as an argument, so clearing the selection right after does
                      // not lose it; the card closes and the dialog opens.
                      setEdited(chosen);
                      unselect();
                    }}
                    onDelete={async (chosen) => (await deleteTimelineEvent(chosen)) && unselect()}
                    onPromote={async (chosen) => (await promoteTimelineEvent(chosen)) && unselect()}
                  />
                )
              }
            >
              {events.length + keystones.length === 0 && (
                <EmptyTimeline
                  isScanning={scan.isRunning}
                  onScan={() => panels.open('scan')}
                  onAdd={() => panels.open('add')}
                />
              )}
            </TimelineDrawing>
          </div>
        ) : (
          <ErrorState
            title="Your timeline could not be loaded"
            message={error ?? 'The timeline cannot be read'}
            onRetry={reloadTimeline}
          />
        )}
        <TimelinePanels
          panels={panels}
          scan={scan}
          events={events}
          proposals={proposals}
          edited={edited}
          onEditEnd={() => setEdited(null)}
        />
      </div>
    </Screen>
  );
}
