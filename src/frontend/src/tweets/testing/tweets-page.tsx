import { createRoot } from 'react-dom/client';
import { ToastList } from '../../lib/ui/toast-list.js';
import { TweetsView } from '../tweets-view.js';
import '../../theme.css';

/** The screen alone, for tests. */
createRoot(document.getElementById('root')!).render(
  <>
    <TweetsView />
    <ToastList />
  </>,
);
