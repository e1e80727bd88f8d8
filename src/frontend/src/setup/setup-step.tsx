import { ArrowLeft } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button } from '../lib/ui/button.js';
import { Notice } from '../lib/ui/notice.js';

type SetupStepProps = {
  title: string;
  description: string;
  error: string | null;
  isBusy: boolean;
  onBack: () => void;
  /** The Enter key does it too. */
  onContinue: () => void;
  /** Beside Back; the last one submits. */
  actions: ReactNode;
  children: ReactNode;
};

/** The frame that the steps after the welcome share. */
export function SetupStep({
  title,
  description,
  error,
  isBusy,
  onBack,
  onContinue,
  actions,
  children,
}: SetupStepProps) {
  return (
    <form
      className="flex flex-col gap-6"
      onSubmit={(event) => {
        event.preventDefault();
        if (!isBusy) onContinue();
      }}
    >
      <header>
        <h1 className="font-semibold text-xl">{title}</h1>
        <p className="mt-1 text-ink-soft">{description}</p>
      </header>
      {children}
      {error && <Notice tone="bad">{error}</Notice>}
      <footer className="flex items-center justify-end gap-2">
        <Button look="quiet" className="mr-auto -ml-3" disabled={isBusy} onClick={onBack}>
          <ArrowLeft /> Back
        </Button>
        {actions}
      </footer>
    </form>
  );
}
