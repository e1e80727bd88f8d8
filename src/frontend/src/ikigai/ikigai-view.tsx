/*
 * Decides what the ikigai screen shows: loading, a drawing under way, the map, a failure to load,
 * or the invitation to a first drawing. `useIkigai` supplies the stored document, the drawing and
 * the edits, and `useDrawingProvider` the model service that draws. The first drawing and every
 * later one start through the same `draw`, which also keeps the document as it stood, so that the
 * map can show what has changed.
 */
import { RefreshCw } from 'lucide-react';
import { useState } from 'react';
import { Button } from '#lib/ui/button.js';
import { Notice } from '#lib/ui/notice.js';
import { Screen } from '#lib/ui/screen.js';
import { Select } from '#lib/ui/select.js';
import { ErrorState, LoadingState } from '#lib/ui/states.js';
import { openView } from '#lib/window/navigation.js';
import { raise } from '#lib/window/window-events.js';
import type { IkigaiDocument, IkigaiRequest } from '#shared/profile/ikigai.js';
import { DrawingProgress } from './drawing-progress.js';
import { FirstDrawing } from './first-drawing.js';
import { IkigaiMap } from './ikigai-map.js';
import { useDrawingProvider } from './use-drawing-provider.js';
import { useIkigai } from './use-ikigai.js';

/** What makes the user's days worth it, as a model reads it out of what they have kept. */
export function IkigaiView() {
  const { ikigai, loadError, isLoading, reload, drawing, error, edit } = useIkigai();
  const { options, provider, choose, hasNone, isLoading: isProviderLoading } = useDrawingProvider();
  const isDrawing = drawing.isRunning;
  // Null until something is drawn from this view, and also after a first drawing, which had
  // nothing before it. The map then shows no changes.
  const [before, setBefore] = useState<IkigaiDocument | null>(null);
  // The old document is kept before the start, because a finished drawing replaces `ikigai`.
  const draw = () => {
    setBefore(ikigai);
    void drawing.start({ provider } satisfies IkigaiRequest);
  };
  // The providers are waited for as well: until they are known, `provider` is only a default that
  // may have no key.
  const isWaiting = isLoading || isProviderLoading;

  const isTooEarly = Boolean(drawing.failure?.isTooEarly);
  // `error` carries failed edits as well as failed drawings, since `useIkigai` reports both
  // through one setter. Too little material is told in a milder tone, with ways to add some.
  const failure = error && (isTooEarly ? <TooEarly reason={error} /> : <Notice tone="bad">{error}</Notice>);
  // Used in two places, beside the first drawing and beside Regenerate. Without options it is
  // `false`, which renders nothing.
  const providerChoice = options.length > 0 && (
    <Select
      label="Drawn by"
      isLabelHidden
      className="w-36"
      value={provider}
      options={options}
      onChange={choose}
      disabled={isDrawing}
    />
  );
  // The order of the checks matters. A running drawing hides the map, so no entry is edited there
  // meanwhile. A document comes before `loadError`, so one that is already here stays on screen
  // when loading it again fails.
  const show = () => {
    if (isWaiting) return <LoadingState />;
    if (isDrawing) return <DrawingProgress drawing={drawing} isRedrawn={ikigai !== null} />;
    if (ikigai) {
      return (
        <>
          {failure}
          <IkigaiMap ikigai={ikigai} before={before} edit={edit} />
        </>
      );
    }
    if (loadError) {
      return (
        <ErrorState
          title="Your ikigai could not be loaded"
          message={loadError}
          onRetry={() => void reload()}
        />
      );
    }
    // Reached only when loading succeeded and nothing has been drawn yet. Without any provider the
    // draw button is disabled, and the primary look moves to the button that connects one.
    const drawControls = (
      <div className="flex flex-wrap items-center gap-2">
        {providerChoice}
        <Button look={hasNone ? 'secondary' : 'primary'} className="h-9!" disabled={hasNone} onClick={draw}>
          Draw my ikigai
        </Button>
        {hasNone && (
          <Button look="primary" className="h-9!" onClick={() => openView('apiProviders')}>
            Connect a model first
          </Button>
        )}
      </div>
    );
    return <FirstDrawing drawControls={drawControls} failure={failure} />;
  };
  // The actions at the top appear only once there is an ikigai; before that, `FirstDrawing` gets
  // its own controls.
  return (
    <Screen
      title="Ikigai"
      answers={[{ data: ikigai, error: loadError, reload }]}
      description="Your reason for being — drawn from what your AI has learned, with receipts."
      actions={
        ikigai &&
        !isWaiting && (
          <>
            {providerChoice}
            <Button
              className="h-9!"
              isBusy={isDrawing}
              title="Redraw from current memory — items you've locked or edited will be kept"
              onClick={draw}
            >
              {!isDrawing && <RefreshCw />} Regenerate
            </Button>
          </>
        )
      }
    >
      {show()}
    </Screen>
  );
}

/** Nobody has failed: there is only little to read yet. */
function TooEarly({ reason }: { reason: string }) {
  // The mild tone does not by itself interrupt a screen reader; `role="alert"` has the reason read
  // out as soon as it appears.
  return (
    <Notice tone="info">
      <p role="alert">{reason}</p>
      <div className="mt-3 flex flex-wrap gap-2">
        <Button size="small" onClick={() => raise('kestrelbay:open-keystones')}>
          Write down facts
        </Button>
        <Button size="small" onClick={() => openView('ingestion')}>
          Bring in old chats
        </Button>
      </div>
    </Notice>
  );
}
