import { showRunningInstance } from './single-instance.js';
import { findUserDataDir } from './user-data-dir.js';

// A process of its own, by which `npm start` learns whether the last build is still in use: then it ends well.
if (!showRunningInstance(findUserDataDir('Kestrelbay'))) process.exitCode = 1;
