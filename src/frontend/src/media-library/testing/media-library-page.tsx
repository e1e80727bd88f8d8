import { createRoot } from 'react-dom/client';
import { MediaLibraryView } from '../media-library-view.js';
import '../../theme.css';

/** The screen alone, for tests. */
createRoot(document.getElementById('root')!).render(<MediaLibraryView />);
