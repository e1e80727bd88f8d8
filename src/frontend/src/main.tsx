/*
 * Starts the interface: it installs the fetch wrapper, finds the root element and renders the app
 * inside an error boundary and the query client.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { StrictMode } from 'react';
import { createRoot } from 'react-dom/client';
import { App } from './app/app.js';
import { ErrorBoundary } from './app/error-boundary.js';
import { answers } from './lib/use-answer.js';
import { installWorkModeFetch } from './lib/work-mode-fetch.js';
import './theme.css';

// Before the first render, so that requests made by the components already find it in place.
installWorkModeFetch();

const root = document.getElementById('root');
if (!root) throw new Error('The page has no element "root"');
createRoot(root).render(
  <StrictMode>
    <ErrorBoundary>
      <QueryClientProvider client={answers}>
        <App />
      </QueryClientProvider>
    </ErrorBoundary>
  </StrictMode>,
);
