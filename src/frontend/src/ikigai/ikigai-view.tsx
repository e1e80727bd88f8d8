import { RefreshCw, Target } from 'lucide-react';
import type { ReactNode } from 'react';
import type { IkigaiRequest } from '../../../shared/ikigai.js';
import { Button } from '../lib/ui/button.js';
import { Notice } from '../lib/ui/notice.js';
import { Screen } from '../lib/ui/screen.js';
import { Select } from '../lib/ui/select.js';
import { ErrorState, LoadingState } from '../lib/ui/states.js';
import { DrawingProgress } from './drawing-progress.js';
import { IkigaiMap } from './ikigai-map.js';
import { useDrawingProvider } from './use-drawing-provider.js';
import { useIkigai } from './use-ikigai.js';

/** What makes the user's days worth it, as a model reads it out of what they have kept. */
export function IkigaiView() {
  const { ikigai, loadError, isLoading, reload, drawing, error, edit } = useIkigai();
  const { options, provider, choose } = useDrawingProvider();
  const isDrawing = drawing.isRunning;
  const draw = () => void drawing.start({ provider } satisfies IkigaiRequest);
  if (isLoading) return <LoadingState />;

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
  const show = () => {
    if (isDrawing) return <DrawingProgress drawing={drawing} isRedrawn={ikigai !== null} />;
    if (ikigai) return <IkigaiMap ikigai={ikigai} edit={edit} />;
    if (loadError)
      return (
        <ErrorState
          title="Your ikigai could not be loaded"
          message={loadError}
          onRetry={() => void reload()}
        />
      );
    return <FirstDrawing providerChoice={providerChoice} onDraw={draw} />;
  };
  return (
    <Screen
      title="Ikigai"
      description="Your reason for being — drawn from what your AI has learned, with receipts."
      actions={
        ikigai && (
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
      isWide
    >
      {error && <Notice tone="bad">{error}</Notice>}
      {show()}
    </Screen>
  );
}

function FirstDrawing({ providerChoice, onDraw }: { providerChoice: ReactNode; onDraw: () => void }) {
  return (
    <section className="mx-auto flex max-w-xl flex-col items-center gap-3 py-12 text-center">
      <Target aria-hidden className="size-12 text-sun" strokeWidth={1.25} />
      <h2 className="font-semibold text-xl">Draw your ikigai</h2>
      <p className="text-ink-soft">
        Ikigai is the old Japanese frame for a reason for being — where what you love, what you're good at,
        what the world needs, and what you can be paid for meet. Any chatbot can hand you the empty diagram.
        This one is different: it's drawn from your approved keystones, your identity timeline, and your own
        notebooks — imported notes included — and every entry shows its receipts.
      </p>
      <p className="text-ink-soft">
        Does an entry get you wrong? Edit it — your corrections outlive every redraw.
      </p>
      <div className="mt-4 flex items-center gap-2">
        {providerChoice}
        <Button look="primary" className="h-9!" onClick={onDraw}>
          Draw my ikigai
        </Button>
      </div>
    </section>
  );
}
