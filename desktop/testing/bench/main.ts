import { join } from 'node:path';
import { measureBackup } from './backup.js';
import { measureCanvas } from './canvas.js';
import { measureChatImport } from './chat-import.js';
import { measureColdStart } from './cold-start.js';
import { measureContextBundle } from './context-bundle.js';
import { measureDreamCycle } from './dream-cycle.js';
import { measureFirstScreen } from './first-screen.js';
import { measureManyFiles } from './many-files.js';
import { type Measure, reportMeasures, waitForDisk } from './measures.js';
import { measureMemorySearch } from './memory-search.js';
import { measureMemoryStore } from './memory-store.js';
import { measureNotebook } from './notebook.js';
import { measureTenYears } from './ten-years.js';

/** Add a function here for each subject. All get the same store, one after the other. */
const subjects = [
  measureColdStart,
  measureFirstScreen,
  measureMemoryStore,
  measureMemorySearch,
  measureContextBundle,
  // Here, since the later subjects fill this process with things of their own.
  measureOwnMemory,
  measureCanvas,
  measureNotebook,
  measureManyFiles,
  measureTenYears,
  measureDreamCycle,
  measureBackup,
  // Comes last, since it fills the store.
  measureChatImport,
];

const memoryPath = join(process.argv[2]!, 'users', 'bench', 'memories');
// The store tells of every record that it writes.
console.error = () => {};

const measures: Measure[] = [];
for (const measureSubject of subjects) {
  waitForDisk();
  measures.push(...(await measureSubject(memoryPath)));
}
reportMeasures(measures);

function measureOwnMemory(): Measure[] {
  return [
    { name: 'memory of the process', value: process.memoryUsage().rss / 1e6, unit: 'MB', target: 1000 },
  ];
}
