import { openProfileStorage } from './app/profile-storage.js';
import { refuseDroppedFiles } from './lib/files/refuse-dropped-files.js';
import { watchFields } from './lib/forms/watch-fields.js';
import { watchCopies } from './lib/markdown/copied-passages.js';
import { nameProfileInRequests } from './lib/server/page-key.js';
import { installWorkModeFetch } from './lib/server/work-mode-fetch.js';
import './theme.css';

nameProfileInRequests();
installWorkModeFetch();
refuseDroppedFiles();
watchFields();
watchCopies();
// Without an answer the interface begins with what this browser has.
await openProfileStorage().catch(() => {});

const root = document.getElementById('root');
if (!root) throw new Error('The page has no element "root"');
// Loaded only now, when the storage is open. Still, no module may read it while loading: what it shares with the lines
// above is there before.
const { mountApp } = await import('./app/mount-app.js');
mountApp(root);
