import { StrictMode } from 'react';
import { createRoot } from 'react-dom/client';
import { forgetLegacyFlags } from '../home/onboarding/onboarding-flags.js';
import { App } from './app.js';
import { ErrorBoundary } from './error-boundary.js';

export function mountApp(root: Element): void {
  forgetLegacyFlags();
  createRoot(root).render(
    <StrictMode>
      <ErrorBoundary>
        <App />
      </ErrorBoundary>
    </StrictMode>,
  );
}
