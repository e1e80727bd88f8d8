import { createRoot } from 'react-dom/client';
import { ConfirmDialog } from '#lib/ui/confirm-dialog.js';
import { ToastList } from '#lib/ui/toast-list.js';
import { TweetsView } from '../tweets-view.js';
import '../../theme.css';

/** The screen alone, for tests. */
createRoot(document.getElementById('root')!).render(
  <>
    <TweetsView />
    <ConfirmDialog />
    <ToastList />
  </>,
);
