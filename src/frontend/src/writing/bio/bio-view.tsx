import { UserRound } from 'lucide-react';
import { useRef } from 'react';
import { Button } from '../../lib/ui/button.js';
import { Split } from '../../lib/ui/split.js';
import { EmptyState, LoadingState } from '../../lib/ui/states.js';
import { useIsNarrow } from '../../lib/ui/use-is-narrow.js';
import { BioEditor } from './bio-editor.js';
import { BioListPanel } from './bio-list-panel.js';
import { type Bios, useBios } from './use-bios.js';

/** Short texts about the user, from an article's byline to the About page of their site. */
export function BioView() {
  const bios = useBios();
  const { open, openingId, close } = bios;
  const frame = useRef<HTMLElement>(null);
  const isNarrow = useIsNarrow(frame, 1000);
  return (
    <main ref={frame} className="h-full">
      <Split
        name="bios"
        label="Bios"
        startWidth={290}
        maxWidth={420}
        side={<BioListPanel bios={bios} whenEmpty={isNarrow && <FirstSteps bios={bios} />} />}
        main={
          openingId ? (
            <LoadingState />
          ) : open ? (
            <BioEditor
              // A bio that is opened anew begins with what is stored by then.
              key={open.text.key}
              document={open}
              onDelete={() => void bios.remove(open)}
              onBack={isNarrow ? close : undefined}
            />
          ) : (
            <div className="grid h-full place-content-center p-6">
              <FirstSteps bios={bios} />
            </div>
          )
        }
        only={isNarrow ? (open || openingId ? 'main' : 'side') : undefined}
      />
    </main>
  );
}

function FirstSteps({ bios: { isCreating, createBio } }: { bios: Bios }) {
  return (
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
  );
}
