import { basename, join } from 'node:path';
import { createWorkNotes } from '#base/files/work-notes.js';
import { type JobType, nameJobType } from '#shared/jobs/job-names.js';
import { textOf } from '#shared/values/unknown-values.js';
import type { NotificationStore } from '../notifications/notification-store.js';
import type { BackgroundJob } from './background-job.js';
import type { JobRegistry } from './job-registry.js';

type Options = {
  getProfileDir: () => string;
  registry: Pick<JobRegistry, 'watchJob'>;
  notifications: Pick<NotificationStore, 'addNotification'>;
};

type ImportNote = { type: string; name: string };

/** They read what the user has chosen. What reads tools and accounts finds the rest by itself the next time. */
const CHOSEN_BY_HAND: ReadonlySet<string> = new Set<JobType>([
  'import-chatgpt',
  'import-openai',
  'import-claude',
  'import-gemini',
  'import-grok',
  'import-twitter-archive',
]);

/** An import that ends with the application leaves gaps that nobody sees: the next start tells of it. */
export function createUnfinishedImports({ getProfileDir, registry, notifications }: Options) {
  const notes = createWorkNotes<ImportNote>({
    getFolder: () => join(getProfileDir(), 'unfinished', 'imports'),
  });

  function noteImport(job: BackgroundJob): void {
    if (!CHOSEN_BY_HAND.has(job.type)) return;
    const chosen = Object.values(job.options ?? {}).find((value) => typeof value === 'string');
    const note = notes.begin({ type: job.type, name: basename(textOf(chosen)) });
    const stopWatching = registry.watchJob(job, ({ type }) => {
      if (type !== 'done') return;
      stopWatching();
      void note.end();
    });
  }

  async function tellLeft(): Promise<void> {
    await notes.takeLeft(async ({ type, name }) => {
      notifications.addNotification({
        type: 'job_failed',
        title: `${nameJobType(type)} Not Finished`,
        message: `Kestrelbay was closed while it read ${name ? `“${name}”` : 'your export'}. What was read until then stays. Import the same once more: it goes on from there.`,
        targetView: 'ingestion',
      });
    });
  }

  return { noteImport, tellLeft };
}
