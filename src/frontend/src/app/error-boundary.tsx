/*
 * Shows a failure panel in place of the children when rendering them fails. The panel offers two
 * ways out: going on within the same page, starting from the home view, or reloading the page,
 * which drops what is held only in memory.
 */
import type { ReactNode } from 'react';
import { Boundary } from '#lib/ui/boundary.js';
import { Button } from '#lib/ui/button.js';
import { Main } from '#lib/ui/main.js';
import { openView } from '#lib/window/navigation.js';

/** Stands between a failing screen and an empty window. */
export function ErrorBoundary({ children }: { children: ReactNode }) {
  return (
    <Boundary renderFailure={(error, goOn) => <Failure error={error} goOn={goOn} />}>{children}</Boundary>
  );
}

/**
 * JavaScript can throw any value, so the error is unknown until checked. A thrown string, for
 * example, shows the general text without the box for details.
 */
function Failure({ error, goOn }: { error: unknown; goOn: () => void }) {
  return (
    <Main className="flex h-full items-center justify-center p-8">
      <div role="alert" className="w-full max-w-lg rounded-lg border border-line bg-panel p-8">
        <h1 className="font-semibold text-xl">Something went wrong</h1>
        <p className="mt-2 text-ink-soft">
          Kestrelbay ran into an unexpected error. Your data is safe — this is just a display issue.
        </p>
        {error instanceof Error && (
          <pre className="mt-4 max-h-[120px] overflow-auto whitespace-pre-wrap break-words rounded-md bg-ground p-3 font-mono text-ink-faint text-xs">
            {error.message}
          </pre>
        )}
        <div className="mt-6 flex gap-2">
          <Button
            look="primary"
            onClick={() => {
              // The screen that failed would fail again.
              openView('home');
              // Comes after openView, so that the home view is already chosen when the children
              // get another try.
              goOn();
            }}
          >
            Try to continue
          </Button>
          <Button onClick={() => location.reload()}>Reload app</Button>
        </div>
      </div>
    </Main>
  );
}
