/*
 * Prepares what the interface starts from and then renders it into the given element. The stored
 * Flows sub-view is put back before the first render, with 'flows' where none is stored, and
 * onReturn is set to reload the answers.
 */
import { StrictMode } from 'react';
import { createRoot } from 'react-dom/client';
import { reloadAnswers } from '#lib/server/use-answer.js';
import { openFlowsSubView } from '#lib/window/navigation.js';
import { onReturn } from '#lib/window/on-return.js';
import { readStored, STORAGE_KEYS } from '#lib/window/storage.js';
import { forgetLegacyFlags } from '../home/onboarding/onboarding-flags.js';
import { App } from './app.js';
import { ErrorBoundary } from './error-boundary.js';

export function mountApp(root: Element): void {
  forgetLegacyFlags();
  openFlowsSubView(readStored(STORAGE_KEYS.flowsSubView) ?? 'flows');
  onReturn(() => void reloadAnswers(''));
  createRoot(root).render(
    <StrictMode>
      <ErrorBoundary>
        <App />
      </ErrorBoundary>
    </StrictMode>,
  );
}
