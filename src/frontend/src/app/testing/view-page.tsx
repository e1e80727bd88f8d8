import { StrictMode, Suspense } from 'react';
import { createRoot } from 'react-dom/client';
import '../../theme.css';
import { ConfirmDialog } from '#lib/ui/confirm-dialog.js';
import { LostText } from '#lib/ui/lost-text.js';
import { ToastList } from '#lib/ui/toast-list.js';
import { TooltipArea } from '#lib/ui/tooltip.js';
import { resumeDocuments } from '../resume-documents.js';
import { renderView } from '../views.js';

void resumeDocuments();

/** A screen without the application around it, as in `?view=bio`. */
createRoot(document.getElementById('root')!).render(
  <StrictMode>
    <TooltipArea>
      <Suspense>{renderView(new URLSearchParams(location.search).get('view') ?? '')}</Suspense>
      <ConfirmDialog />
      <LostText />
      <ToastList />
    </TooltipArea>
  </StrictMode>,
);
