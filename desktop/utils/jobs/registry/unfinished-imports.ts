import { basename, join } from 'node:path';
import { createWorkNotes, type WorkNote } from '#base/files/work-notes.js';
import { type JobType, nameJobType } from '#shared/jobs/job-names.js';
import { UNFINISHED_IMPORT_NOTICE } from '#shared/jobs/notifications.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import type { NotificationStore } from '../notifications/notification-store.js';
import type { BackgroundJob } from './background-job.js';
import type { JobRegistry } from './job-registry.js';

type Options = {
  getProfileDir: () => string;
  registry: Pick<JobRegistry, 'watchJob'>;
  notifications: Pick<NotificationStore, 'addNotification' | 'removeById'>;
};

type ImportNote = { type: string; name: string };

type ToldImport = ImportNote & { note: WorkNote<ImportNote>; noticeId: string };

/** They read what the user has chosen. What reads tools and accounts finds the rest by itself the next time. */
const CHOSEN_BY_HAND: ReadonlySet<string> = new Set<JobType>([
  'import-chatgpt',
  'import-openai',
  'import-claude',
  'import-gemini',
  'import-grok',
  'import-twitter-archive',
]);

/**
 * An import that ends with the application leaves gaps that nobody sees. Each start tells of it until the user has cleared that
 * notice away, or has imported the same to its end.
 */
export function createUnfinishedImports({ getProfileDir, registry, notifications }: Options) {
  const notes = createWorkNotes<ImportNote>({
    getFolder: () => join(getProfileDir(), 'unfinished', 'imports'),
  });
  const told: ToldImport[] = [];

  function noteImport(job: BackgroundJob): void {
    if (!CHOSEN_BY_HAND.has(job.type)) return;
    const chosen = Object.values(job.options ?? {}).find((value) => typeof value === 'string');
    const work = { type: job.type, name: basename(textOf(chosen)) };
    const note = notes.begin(work);
    const stopWatching = registry.watchJob(job, (event) => {
      if (event.type !== 'done') return;
      stopWatching();
      void note.end();
      if (event.status === 'completed' && !recordOf(event.result).cancelled) settle(work);
    });
  }

  /** Another file of the same service may hold other chats. */
  function settle(done: ImportNote): void {
    const earlier = findTold(done);
    if (!earlier) return;
    void earlier.note.end();
    notifications.removeById(earlier.noticeId);
  }

  function findTold({ type, name }: ImportNote): ToldImport | undefined {
    return told.find((each) => each.type === type && each.name === name);
  }

  async function tellLeft(): Promise<void> {
    await notes.takeLeft(async (work) => {
      // The second try may have been cut short as well.
      if (findTold(work)) return;
      const { type, name } = work;
      const note = notes.begin(work);
      await note.begun;
      const notice = notifications.addNotification(
        {
          type: UNFINISHED_IMPORT_NOTICE,
          title: `${nameJobType(type)} Not Finished`,
          message: `Kestrelbay was closed while it read ${name ? `“${name}”` : 'your export'}. What was read until then stays. Import the same once more: it goes on from there.`,
          targetView: 'ingestion',
        },
        () => void note.end(),
      );
      told.push({ ...work, note, noticeId: notice.id });
    });
  }

  return { noteImport, tellLeft };
}
