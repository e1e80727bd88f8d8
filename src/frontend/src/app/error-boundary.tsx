import { Component, type ErrorInfo, type ReactNode } from 'react';
import { openView } from '../lib/navigation.js';
import { Button } from '../lib/ui/button.js';

type State = { failure: { error: unknown } | null };

/** Stands between a failing screen and an empty window. The framework offers this to classes only. */
export class ErrorBoundary extends Component<{ children: ReactNode }, State> {
  override state: State = { failure: null };

  static getDerivedStateFromError(error: unknown): State {
    return { failure: { error } };
  }

  override componentDidCatch(error: unknown, info: ErrorInfo) {
    console.error('[ErrorBoundary] Uncaught error:', error, info.componentStack);
  }

  /** The screen that failed would fail again. */
  goOn = () => {
    openView('home');
    this.setState({ failure: null });
  };

  override render() {
    const { failure } = this.state;
    if (!failure) return this.props.children;
    return (
      <main className="flex h-full items-center justify-center p-8">
        <div role="alert" className="w-full max-w-lg rounded-lg border border-line bg-panel p-8">
          <h1 className="font-semibold text-xl">Something went wrong</h1>
          <p className="mt-2 text-ink-soft">
            Kestrelbay ran into an unexpected error. Your data is safe — this is just a display issue.
          </p>
          {failure.error instanceof Error && (
            <pre className="mt-4 max-h-[120px] overflow-auto whitespace-pre-wrap break-words rounded-md bg-ground p-3 font-mono text-ink-faint text-xs">
              {failure.error.message}
            </pre>
          )}
          <div className="mt-6 flex gap-2">
            <Button look="primary" onClick={this.goOn}>
              Try to continue
            </Button>
            <Button onClick={() => location.reload()}>Reload app</Button>
          </div>
        </div>
      </main>
    );
  }
}
