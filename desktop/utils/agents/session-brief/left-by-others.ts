import { type Clock, systemClock } from '#base/clock/clock.js';
import { fitText } from '#shared/texts/cut-text.js';
import { toLine } from '#shared/texts/to-line.js';
import { DAY_MS } from '#shared/values/durations.js';
import { isRecent } from '#shared/values/recorded-times.js';
import { lastNameOf } from '#store/privacy/project-name.js';
import type { NotebookManager, NotebookPageMeta } from '../../knowledge/notebook/notebook-types.js';
import { DECISIONS_DOMAIN, readDecisionPage } from '../decisions/decision-page.js';
import { latestOfEachTopic } from '../decisions/standing-decisions.js';
import type { createScratchpads } from '../scratchpad/scratchpads.js';
import type { BriefSections } from './brief-markdown.js';
import { listFolders } from './code-folder.js';
import { loadProjectNames, type ProjectFinder } from './find-project.js';

const MAX_DECISIONS = 5;
/** Later decisions replace earlier ones on the same topic, so more are read than told. */
const MAX_READ = 15;
const RECENT_DAYS = 7;
const MAX_NOTES = 3;
const MAX_LENGTH = 200;

type Wanted = {
  profileId: string;
  /** The project that is asked about, as an agent may name it. Empty where none is. */
  asked: string;
  finder: ProjectFinder;
  clock?: Clock;
};

/**
 * The decisions that stand in a project, whenever they were taken, and then the latest that belong to none: they may be meant
 * for all. Where no project is asked about, the latest of all.
 */
export async function readDecisions(
  {
    notebookManager,
    projectIndexUtils,
  }: {
    notebookManager: Pick<NotebookManager, 'listPages' | 'getPage'>;
    projectIndexUtils: Parameters<typeof loadProjectNames>[0];
  },
  { profileId, asked, finder, clock = systemClock }: Wanted,
): Promise<BriefSections['recentContext']> {
  const pages = (await notebookManager.listPages(profileId, DECISIONS_DOMAIN)).toSorted(
    (a, b) => Date.parse(b.createdAt) - Date.parse(a.createdAt),
  );
  const placed = pages.map(async (page) => {
    const [folder] = asked ? listFolders(page) : [];
    return { page, place: folder ? await finder.findCode(folder) : '' };
  });
  const ofProject = (await Promise.all(placed)).filter(({ place }) => place && finder.isSame(place, asked));
  const latest = pages.filter(
    ({ projectId, createdAt }) =>
      !(asked && projectId) && isRecent(Date.parse(createdAt), RECENT_DAYS * DAY_MS, clock.now()),
  );
  // A mere name can be that of several repositories. Where there is one, all is the project's, however it was named.
  const repositories = new Set(
    ofProject.map(({ place }) => place).filter((name) => name !== lastNameOf(name)),
  );
  const [standing, others] = await Promise.all([
    readStanding(
      ofProject.map(({ page }) => page),
      repositories.size < 2,
    ),
    readStanding(latest),
  ]);
  // A project may have decided otherwise than all.
  const topics = new Set(standing.map(topicOf));
  const told = [...standing, ...others.filter((decision) => !topics.has(topicOf(decision)))];
  const nameProject = await loadProjectNames(projectIndexUtils);
  return told.slice(0, MAX_DECISIONS).map(({ topic, choice, projectId, timestamp, pageId }) => {
    const matter = [topic, nameProject(projectId)].filter(Boolean).join(' in ');
    return {
      type: 'decision',
      summary: fitText(
        toLine(`Decided on ${matter}: ${choice ?? ''}`),
        MAX_LENGTH,
        `… (cut, read pageId ${pageId})`,
      ),
      timestamp,
    };
  });

  async function readStanding(newestFirst: NotebookPageMeta[], isOneProject = false) {
    const read = await Promise.all(
      newestFirst.slice(0, MAX_READ).map(async ({ id }) => {
        // One page that cannot be read must not hide the others.
        const page = await notebookManager.getPage(profileId, id).catch(() => null);
        const decision = page && (await readDecisionPage(page));
        return decision && isOneProject ? { ...decision, projectId: null } : decision;
      }),
    );
    return latestOfEachTopic(read.filter((decision) => decision !== null));
  }
}

function topicOf({ topic }: { topic: string | null }): string {
  return toLine(topic ?? '').toLowerCase();
}

/** How the latest working notes begin: the assistant before this one may have left there what is still to do. */
export async function readWorkingNotes(
  { open }: ReturnType<typeof createScratchpads>,
  folder: string | undefined,
): Promise<BriefSections['openQuestions']> {
  // A project whose folder is gone must not hide the other notes.
  const ofProject = folder ? await open({ folder }).catch(() => null) : null;
  const scratchpads = [ofProject, await open()];
  const lists = await Promise.all(
    scratchpads
      .filter((scratchpad) => scratchpad !== null)
      .map(async (scratchpad) => {
        const entries = (await scratchpad.list()).filter(({ expired }) => !expired);
        return Promise.all(entries.slice(0, MAX_NOTES).map(({ key }) => scratchpad.read(key)));
      }),
  );
  const notes = lists.flat().filter((note) => note !== null);
  return notes.slice(0, MAX_NOTES).map(({ key, content, updatedAt }) => ({
    content: fitText(`${key}: ${toLine(content)}`, MAX_LENGTH, '… (cut, read the note)'),
    source: 'scratchpad',
    createdAt: updatedAt,
  }));
}
