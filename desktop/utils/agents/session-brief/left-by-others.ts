import { type Clock, systemClock } from '#base/clock/clock.js';
import { fitText } from '#shared/texts/cut-text.js';
import { toLine } from '#shared/texts/to-line.js';
import { DAY_MS } from '#shared/values/durations.js';
import { isRecent } from '#shared/values/recorded-times.js';
import type { NotebookManager } from '../../knowledge/notebook/notebook-types.js';
import { latestOfEachTopic } from '../decisions/decision-log.js';
import { DECISIONS_DOMAIN, readDecisionPage } from '../decisions/decision-page.js';
import type { createScratchpads } from '../scratchpad/scratchpads.js';
import type { BriefSections } from './brief-markdown.js';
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
  isSame: ProjectFinder['isSame'];
  clock?: Clock;
};

/** The decisions that stand in a project, whenever they were taken, or the latest of all. */
export async function readDecisions(
  {
    notebookManager,
    projectIndexUtils,
  }: {
    notebookManager: Pick<NotebookManager, 'listPages' | 'getPage'>;
    projectIndexUtils: Parameters<typeof loadProjectNames>[0];
  },
  { profileId, asked, isSame, clock = systemClock }: Wanted,
): Promise<BriefSections['recentContext']> {
  const isWanted = asked
    ? (projectId = '') => projectId !== '' && isSame(projectId, asked)
    : (_: string | undefined, time: string) => isRecent(Date.parse(time), RECENT_DAYS * DAY_MS, clock.now());
  const pages = (await notebookManager.listPages(profileId, DECISIONS_DOMAIN))
    .filter(({ projectId, createdAt }) => isWanted(projectId, createdAt))
    .toSorted((a, b) => Date.parse(b.createdAt) - Date.parse(a.createdAt))
    .slice(0, MAX_READ);
  // One page that cannot be read must not hide the others.
  const read = await Promise.all(
    pages.map(({ id }) => notebookManager.getPage(profileId, id).catch(() => null)),
  );
  const decisions = await Promise.all(read.filter((page) => page !== null).map(readDecisionPage));
  const nameProject = asked ? () => null : await loadProjectNames(projectIndexUtils);
  return latestOfEachTopic(decisions)
    .slice(0, MAX_DECISIONS)
    .map(({ topic, choice, projectId, timestamp, pageId }) => {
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
