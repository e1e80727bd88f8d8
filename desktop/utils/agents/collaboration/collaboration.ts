import { type Clock, systemClock } from '#base/clock/clock.js';
import { createWorkQueue } from '#base/files/work-queue.js';
import type { WorkingProfile } from '#shared/agents/agent-records.js';
import { hashText } from '#shared/texts/hash-text.js';
import { localDay } from '#shared/values/local-day.js';
import { listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import { isOutside, runAs } from '#store/privacy/audience.js';
import type { NotebookManager } from '../../knowledge/notebook/notebook-types.js';
import { TextChangedError } from '../../system/texts/replace-text.js';
import {
  buildPageContent,
  createEmptyProfile,
  parsePageContent,
  WORKING_PROFILE_TITLE,
} from './working-profile-page.js';

type CollaborationOptions = { notebookManager: NotebookManager; clock?: Clock };
type Change = (profile: WorkingProfile) => WorkingProfile;

export const COLLABORATION_DOMAIN = 'Collaboration';
const MAX_ATTEMPTS = 5;

/**
 * The working profile of each user: a page of their notebook, which agents change and the user may edit. One change of
 * a profile waits for the other, or one would undo the other.
 */
export function createCollaboration({ notebookManager, clock = systemClock }: CollaborationOptions) {
  const queue = createWorkQueue();

  /** Creates the page when there is none. One that cannot be parsed reads as empty and stays as it is. */
  function read(profileId: string): Promise<WorkingProfile> {
    return queue.run(profileId, async () => {
      const page = await findPage(profileId);
      if (page) return (await parsePageContent(page.content)) ?? createEmptyProfile();
      // It may only be hidden, and a second one would take its place.
      return isOutside() ? createEmptyProfile() : create(profileId);
    });
  }

  /** Answers what whoever asks may read of it afterwards. */
  async function update(profileId: string, change: Change): Promise<WorkingProfile> {
    // Agents add to what they may not read.
    const profile = await runAs('user', () => write(profileId, change));
    return isOutside() ? read(profileId) : profile;
  }

  function write(profileId: string, change: Change): Promise<WorkingProfile> {
    return queue.run(profileId, async () => {
      for (let attempt = 1; ; attempt++) {
        try {
          return await tryUpdate(profileId, change);
        } catch (error) {
          // The user has saved the page just now: what they wrote is changed, not what was there before.
          if (!(error instanceof TextChangedError) || attempt === MAX_ATTEMPTS) throw error;
        }
      }
    });
  }

  /** Drops what was observed in these conversations. */
  async function forgetSessions(profileId: string, sessions: ReadonlySet<string>): Promise<void> {
    if (sessions.size === 0) return;
    const isGone = (observation: unknown) => sessions.has(textOf(recordOf(observation).sessionId));
    await runAs('user', async () => {
      const page = await findPage(profileId);
      const profile = page && (await parsePageContent(page.content));
      if (!listOf(profile?.observations).some(isGone)) return;
      await write(profileId, (stored) => ({
        ...stored,
        observations: listOf(stored.observations).filter((observation) => !isGone(observation)),
      }));
    });
  }

  async function tryUpdate(profileId: string, change: Change): Promise<WorkingProfile> {
    const page = await findPage(profileId);
    const stored = page && (await parsePageContent(page.content));
    if (page && !stored) {
      const title = `${WORKING_PROFILE_TITLE} (unreadable, ${localDay(clock.now())})`;
      await notebookManager.updatePage(profileId, page.id, { title });
    }
    const profile = change(stored ?? createEmptyProfile());
    if (!page || !stored) return create(profileId, profile);
    const baseHash = await hashText(page.content);
    await notebookManager.updatePage(profileId, page.id, { content: buildPageContent(profile), baseHash });
    return profile;
  }

  async function findPage(profileId: string) {
    const pages = await notebookManager.listPages(profileId, COLLABORATION_DOMAIN);
    const found = pages.find(({ title }) => title === WORKING_PROFILE_TITLE);
    const page = found && (await notebookManager.getPage(profileId, found.id));
    return page?.content ? page : null;
  }

  async function create(profileId: string, profile = createEmptyProfile()): Promise<WorkingProfile> {
    const content = buildPageContent(profile);
    await notebookManager.createPage(profileId, COLLABORATION_DOMAIN, null, WORKING_PROFILE_TITLE, content);
    return profile;
  }

  return { read, update, forgetSessions };
}
